// The catalogue of the backend's messages: which record travels under which type name.
#pragma once

#include <any>
#include <string>

namespace Quarvel::Protocol {

/// A request, a response or an event of the catalogue.
using Message = std::any;

/// A request and its response have one name, so it takes the sender to tell them apart.
enum class Sender { Client, Backend };

/// Each throws for a record or a name that isn't in the catalogue.
namespace HeaderMapping {

std::string_view NameOf(const Message& message);
/// As JSON, with its defaults.
std::string Write(const Message& message);
/// Throws, too, when the text doesn't fit the record.
Message Read(std::string_view name, Sender sender, std::string_view json);

} // namespace HeaderMapping

/// "PingRequest"
std::string ShortName(const std::type_info& type);

} // namespace Quarvel::Protocol
