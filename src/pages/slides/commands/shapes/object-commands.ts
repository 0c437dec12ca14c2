// What a selected shape, picture or connector can be turned into.
import { command } from '#pages/shared/commands/command.ts';
import type { CommandArea } from '#pages/slides/commands/command-list.ts';
import { isConnector } from '#pages/slides/handles/connectors.ts';
import { canBeCropped } from '#pages/slides/handles/cropping.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import { holdsText } from '#pages/slides/typing/text-target.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { type ConnectorType, connectorTypeOf } from '#pptx/edit/shapes/connectors/route.ts';
import { tr } from '#types/tr.ts';

const connectorTypes: readonly (readonly [ConnectorType, string])[] = [
  ['straight', tr('Straight Connector')],
  ['elbow', tr('Elbow Connector')],
  ['curved', tr('Curved Connector')],
];
export const connectorCommands = connectorTypes.map(([type]) => `connector.${type}`);

function setConnectorType(view: SlidesView, connectorType: ConnectorType, name: string): void {
  const { slide, selected } = view;
  if (!slide) return;
  const operations = selected.filter(isConnector).map(
    ({ id }): DeckOperation => ({
      type: 'connector.type',
      slideIndex: slide.index,
      shapeId: String(id),
      connectorType,
    }),
  );
  void view.edit(name, operations);
}

export const formCommands: CommandArea = view => {
  const { selected, readOnly } = view;
  const [shape] = selected;
  const isSingle = selected.length === 1 && !readOnly;
  const areConnectors = selected.length > 0 && selected.every(isConnector);
  return [
    ...(shape && isSingle && !shape.tableData && holdsText({ shape })
      ? [
          command('shape.editText', tr('Edit Text'), () => view.openText({ shape }), {
            shortcut: 'F2',
            icon: 'TextEditStyle',
          }),
        ]
      : []),
    ...(shape && isSingle && canBeCropped(shape)
      ? [
          command('picture.crop', tr('Crop'), () => view.cropping.toggle(), {
            icon: 'Crop',
            checked: view.cropping.isOn,
          }),
        ]
      : []),
    ...(areConnectors
      ? connectorTypes.map(([type, label]) =>
          command(`connector.${type}`, label, () => setConnectorType(view, type, label), {
            enabled: !readOnly,
            checked: connectorTypeOf(shape!.autoShapeType) === type,
          }),
        )
      : []),
  ];
};
