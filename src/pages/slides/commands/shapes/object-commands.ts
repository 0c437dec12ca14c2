// What a selected shape, picture or connector can be turned into.

import { type ConnectorType, connectorTypeOf } from '#drawing/geometry/connector-types.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { isConnector } from '#pages/slides/handles/connectors.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import { holdsText } from '#pages/slides/typing/text-target.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { tr } from '#types/tr.ts';

/**
 * The type is what the operation writes; it also ends the command's id.
 */
const connectorTypes: readonly (readonly [ConnectorType, string])[] = [
  ['straight', tr('Straight Connector')],
  ['elbow', tr('Elbow Connector')],
  ['curved', tr('Curved Connector')],
];
/**
 * Made from the same list as the commands, so each id in the object menu has its command.
 */
export const connectorMenu = connectorTypes.map(([type]) => `connector.${type}`);

function setConnectorType(view: SlideEditor, connectorType: ConnectorType, name: string): void {
  const { slide, selected } = view;
  if (!slide) return;
  // Only connectors get an operation, even if other shapes are selected by the time this runs. All
  // of them change in one step.
  const operations = selected.filter(isConnector).map(
    ({ id }): DeckOperation => ({
      type: 'connector.type',
      slideIndex: slide.index,
      shapeId: String(id),
      connectorType,
    }),
  );
  // Not awaited, as nothing here depends on the result.
  void view.edit(operations, { name });
}

export const editTextCommands = commandTable(
  (view: SlideEditor) => {
    // Text is opened in one shape at a time, so a second selected shape withdraws the command.
    const [shape, ...others] = view.selected;
    // Tables are ruled out separately, since their text lies in cells and not in the shape itself.
    const hasText = shape && others.length === 0 && !shape.tableData && holdsText({ shape });
    return hasText ? { view, shape, enabled: !view.readOnly } : undefined;
  },
  [
    {
      id: 'shape.editText',
      label: tr('Edit Text'),
      icon: 'TextEditStyle',
      shortcut: 'F2',
      run: ({ view, shape }) => view.openText({ shape }),
    },
  ],
);

/**
 * Each selected shape must be a connector. The first is tested on its own, because an empty
 * selection would pass every().
 */
function connectorFacts(view: SlideEditor) {
  const [first, ...others] = view.selected;
  return first && [first, ...others].every(isConnector)
    ? { view, now: connectorTypeOf(first.autoShapeType), enabled: !view.readOnly }
    : undefined;
}

export const connectorCommands = commandTable(
  connectorFacts,
  connectorTypes.map(([type, label]) => ({
    id: `connector.${type}`,
    label,
    // The inner now is the type of the first connector, so with mixed types the check mark shows
    // only that one.
    now: ({ now }) => ({ checked: now === type }),
    // The label also serves as the name of the step.
    run: ({ view }) => setConnectorType(view, type, label),
  })),
  { menus: { object: connectorMenu } },
);
