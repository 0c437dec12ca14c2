// The operations on connectors alone.
import { oneOf, requireString } from '#core/checks/value-checks.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { type ConnectorType, connectorTypes } from '#drawing/geometry/connector-types.ts';
import { kind, onShapes } from '#pptx/edit/batch/operation-kind.ts';
import { editShape, shapeProperties } from '#pptx/edit/shapes/edit-shape.ts';
import { writeAdjustments, writePreset } from '#shapes/format/write-geometry.ts';
import { connectorPresets } from '#shapes/place/connector-route.ts';
import { tr } from '#types/tr.ts';
import { alignConnector } from './follow-shapes.ts';

/** Makes a connector straight, an elbow or a curve; one that has that preset already keeps its bends. */
function setConnectorType(connector: LosslessNode, type: ConnectorType): void {
  // The checks come before any write, so an element that is not a connector, or one without a
  // preset outline, throws while the shape is still as it was.
  if (localName(connector) !== 'cxnSp') throw new Error('Connector type applies to connectors only');
  const properties = shapeProperties(connector);
  const geometry = first(properties, 'prstGeom');
  if (properties === undefined || geometry === undefined) throw new Error('Connector has no preset geometry');
  const preset = connectorPresets[type];
  // Without this return, an elbow set to elbow again would have its `adj1` put back to the middle
  // below.
  if (attribute(geometry, 'prst') === preset) return;
  writePreset(properties, preset);
  // `adj1` counts in 100,000ths, so 50,000 puts the bend halfway: between x 100 and x 300 it lies
  // at 200. A straight line has no bend to place.
  if (type !== 'straight') writeAdjustments(properties, { adj1: 50_000 });
}

/**
 * One glued end is enough. An end counts as glued when its `stCxn` or `endCxn` element is there,
 * whatever shape id it holds.
 */
const isAttached = (connector: LosslessNode) => {
  const properties = first(first(connector, 'nvCxnSpPr'), 'cNvCxnSpPr');
  return Boolean(first(properties, 'stCxn') ?? first(properties, 'endCxn'));
};

export const connectorKinds = {
  'connector.type': kind<{ readonly shapeId: string; readonly connectorType: ConnectorType }>({
    fields: { shapeId: requireString, connectorType: oneOf(...connectorTypes) },
    repeats: onShapes,
    step: () => tr('Connector'),
    run(scope, operation) {
      const part = scope.partOf(operation);
      let finds = false;
      editShape(scope, part, operation.shapeId, connector => {
        setConnectorType(connector, operation.connectorType);
        finds = isAttached(connector);
      });
      // The new preset must be in place first, since `alignConnector` reads the preset and its
      // bends from the connector to find the route. That route may in turn choose another preset.
      // A connector with two free ends keeps its box.
      if (finds) alignConnector(scope, part, operation.shapeId);
    },
    help: 'Makes a connector straight, an elbow or a curve.',
  }),
};
