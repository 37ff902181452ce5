/*
 * Turns authored shapes and bodies into physics components when a scene is baked. Both Bake
 * methods lead to AddCollider, which has Collect walk down the objects and ShapeOf convert each
 * enabled shape into the space of the body. A shape starts this itself just when no body and no
 * shape above it does, so that a group of shapes ends up in one collider. A body then adds
 * velocity, mass and damping as far as its motion needs them.
 */
#include "engine/physics/physics_authoring.h"

#include "engine/math/rotation.h"
#include "engine/scenes/baker.h"

namespace Engine {

REGISTER_CONTENT(PhysicsMaterialTemplate);
REGISTER_CONTENT(PhysicsShapeAuthoring);
REGISTER_CONTENT(PhysicsBodyAuthoring);

namespace {

/// From the space of a shape's object into that of its body.
struct ToBody {
    glm::vec3 Position;
    glm::quat Rotation;
    glm::vec3 Scale;

    ToBody(const SceneObject& part, const SceneObject& body) {
        // An even scale stays with the entity; an uneven one has to go into the shapes.
        glm::vec3 scale = body.Scale();
        // An even scale is divided out here because the entity applies it again. With a body of
        // scale 2 and a part of scale 2 standing 4 away, the part gets position 2 and scale 1.
        // With a scale such as (1,2,1) nothing is divided, and the shapes carry full size.
        float own = scale.x == scale.y && scale.y == scale.z ? scale.x : 1;
        glm::quat toBody = glm::inverse(body.Rotation());
        Position = toBody * (part.Position() - body.Position()) / own;
        Rotation = toBody * part.Rotation();
        Scale = part.Scale() / own;
    }
    glm::vec3 operator()(const glm::vec3& point) const { return Position + Rotation * (Scale * point); }
};

ColliderShape ShapeOf(const PhysicsShapeAuthoring& shape, const ToBody& toBody) {
    glm::vec3 center = toBody(shape.Center);
    glm::quat turn = Math::FromEuler(shape.Rotation);
    glm::quat orientation = toBody.Rotation * turn;
    glm::vec3 scale; // along the shape's own axes
    // Column i of the matrix is the shape's own axis i in the object's space, and its length after
    // scaling is the stretch along it. In an object of scale (1,2,1), a shape turned 90 degrees
    // about x gets (1,1,2).
    for (int i = 0; i < 3; i++)
        scale[i] = glm::length(toBody.Scale * glm::mat3_cast(turn)[i]);
    // A round cross-section can't become an ellipse, so the wider of the two directions counts.
    float radius = shape.Radius * std::max(scale.x, scale.z);
    std::vector<glm::vec3> vertices;
    // Vertices go straight from the object's space to the body's. Center and Rotation don't move
    // them.
    for (const glm::vec3& vertex : shape.Vertices)
        vertices.push_back(toBody(vertex));
    auto isNoVertex = [&](int index) { return index < 0 || index >= std::ssize(vertices); };

    switch (shape.Shape) {
    case PhysicsShapeType::Box:
        return BoxShape{center, orientation, shape.Size * scale};
    case PhysicsShapeType::Plane:
        return BoxShape{center, orientation, shape.Size * scale * glm::vec3(1, 0, 1)};
    case PhysicsShapeType::Sphere:
        return SphereShape{center, shape.Radius * std::max({scale.x, scale.y, scale.z})};
    case PhysicsShapeType::Capsule: {
        // Height includes the round ends, so the radius comes off each half: height 2 and radius
        // 0.5 put the ends 0.5 from the center. A capsule too short for its radius stops at 0 and
        // becomes a sphere.
        glm::vec3 end = orientation * glm::vec3(0, std::max(shape.Height * scale.y / 2 - radius, 0.0f), 0);
        return CapsuleShape{center - end, center + end, radius};
    }
    case PhysicsShapeType::Cylinder:
        return CylinderShape{center, orientation, shape.Height * scale.y, radius};
    case PhysicsShapeType::ConvexHull:
        if (vertices.empty()) throw std::invalid_argument("a convex hull needs vertices");
        return ConvexShape{std::make_shared<std::vector<glm::vec3>>(std::move(vertices))};
    case PhysicsShapeType::Mesh:
        break;
    }
    // Has to run before the vertices are moved away below, because isNoVertex compares with their
    // count.
    if (shape.Indices.empty() || shape.Indices.size() % 3 != 0 ||
        std::any_of(shape.Indices.begin(), shape.Indices.end(), isNoVertex))
        throw std::invalid_argument("a mesh needs three indices of vertices a triangle");
    return MeshShape{std::make_shared<TriangleMesh>(TriangleMesh{std::move(vertices), shape.Indices, {}})};
}

/// Adds the shapes of an object and of the active ones below it, as far as they belong to the same body.
void Collect(Baker& baker, const SceneObject& object, const SceneObject& body, PhysicsCollider& collider) {
    for (PhysicsShapeAuthoring* shape : object.FindAll<PhysicsShapeAuthoring>()) {
        if (!shape->IsEnabled()) continue;
        // There is one filter for the whole collider, so it's taken only while the collider isn't
        // valid yet. Shapes found later add their material but not their filter.
        if (!collider.IsValid()) collider.Filter = shape->Surface().Filter();
        collider.Parts.push_back(
            {ShapeOf(*shape, ToBody(object, body)), shape->Surface().Material(), baker.GetEntity(&object)});
    }
    for (auto& child : object.Children()) {
        // An inactive child, or one with a body of its own, is left out together with everything
        // below it.
        if (child->IsActiveSelf() && !child->Find<PhysicsBodyAuthoring>())
            Collect(baker, *child, body, collider);
    }
}

/// Bodies stand in world space: their places are written from outside.
void AddCollider(Baker& baker, const SceneObject& body) {
    baker.Use(Placement::WorldSpace);
    PhysicsCollider collider;
    Collect(baker, body, body, collider);
    if (collider.IsValid()) baker.Add(std::move(collider));
}

} // namespace

void PhysicsShapeAuthoring::Bake(Baker& baker) {
    bool isOfABody = Object().FindInParents<PhysicsBodyAuthoring>();
    bool isPartOfAnother = Object().Parent() && Object().Parent()->FindInParents<PhysicsShapeAuthoring>();
    // An object may hold several shapes. Collect takes them all, so just the first may start it,
    // or the collider would be added repeatedly.
    bool isFirst = Object().Find<PhysicsShapeAuthoring>() == this;
    if (!isOfABody && !isPartOfAnother && isFirst) AddCollider(baker, Object());
}

void PhysicsShapeAuthoring::Mirror() {
    Center.x *= -1;
    // Mirroring across the plane x = 0 keeps turns about x and reverses those about y and z:
    // (10,20,30) becomes (10,-20,-30).
    Rotation *= glm::vec3(1, -1, -1);
    for (glm::vec3& vertex : Vertices)
        vertex.x *= -1;
}

void PhysicsBodyAuthoring::Bake(Baker& baker) {
    // Written as a negation so that NaN is refused too.
    if (Motion == PhysicsMotion::Dynamic && !(Mass > 0))
        throw std::invalid_argument("a dynamic body needs a mass above 0");
    AddCollider(baker, Object());
    if (Motion == PhysicsMotion::Static) return;
    baker.Add(PhysicsVelocity{});
    if (Motion == PhysicsMotion::Kinematic) return;
    // Looks up what AddCollider has put on the entity, so it must come after that call. Without
    // shapes there is no collider, and the mass is worked out from an empty one.
    const auto* collider = baker.Entities.Find<PhysicsCollider>(baker.Self());
    baker.Add(PhysicsMass::Of(collider ? *collider : PhysicsCollider(), Mass));
    baker.Add(PhysicsGravityFactor{GravityFactor});
    baker.Add(PhysicsDamping{LinearDamping, AngularDamping});
}

} // namespace Engine
