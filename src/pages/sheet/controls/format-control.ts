// Format Control: what a control shows, the cells that belong to it, and its limits.
import type { FormField } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { tr } from '#types/tr.ts';
import type { ControlSettings } from './control-actions.ts';

/**
 * The settings come from the engine, and the changes go back to it under the `shapeId` that was
 * read with them. They therefore reach the same control even if something else has been selected
 * by then.
 */
export async function openFormatControl(view: SheetEditor): Promise<void> {
  const settings = await view.client.run('controlToFormat');
  // Without a control to format, no dialog opens.
  if (!settings) return;
  openForm(view, tr('Format Control'), [{ fields: fieldsOf(settings) }], changed =>
    view.client.run('formatControl', settings.shapeId, changed),
  );
}

/**
 * The order matters: radio buttons take the first two, so Mixed has to stay last.
 */
const checks = [
  { value: 'Unchecked', label: tr('Unchecked') },
  { value: 'Checked', label: tr('Checked') },
  { value: 'Mixed', label: tr('Mixed') },
];

/**
 * Chooses the fields by the type of the control. Their ids are the names of the properties, apart
 * from `text`, which lies beside the properties.
 */
function fieldsOf({ type, properties, text }: ControlSettings): readonly FormField[] {
  const { checked, fmlaLink, fmlaRange, threeD } = properties;
  // The id is also the key under which the present value is read.
  const number = (id: 'val' | 'min' | 'max' | 'inc' | 'page' | 'dropLines', label: string): FormField => ({
    id,
    label,
    kind: 'number',
    value: properties[id],
    // The engine says what is wrong with a number.
    least: Number.NEGATIVE_INFINITY,
    most: Number.POSITIVE_INFINITY,
  });
  // Ranges may be left empty, since a control can do without a linked cell or a source for its
  // lines.
  const cells = (id: string, label: string, value: string): FormField => ({
    id,
    label,
    kind: 'range',
    value,
    optional: true,
    isWide: true,
  });
  const words: FormField = {
    id: 'text',
    label: tr('Text'),
    kind: 'text',
    value: text,
    optional: true,
    isWide: true,
  };
  const link = cells('fmlaLink', tr('Cell link'), fmlaLink);
  const shading: FormField = { id: 'threeD', label: tr('3-D shading'), kind: 'switch', value: threeD };
  switch (type) {
    case 'Button':
    case 'Label':
      return [words];
    case 'GBox':
      return [words, shading];
    case 'CheckBox':
    case 'Radio': {
      // A radio button is either on or off, so it isn't offered Mixed.
      const choices = type === 'Radio' ? checks.slice(0, 2) : checks;
      return [
        words,
        { id: 'checked', label: tr('Value'), kind: 'choice', value: checked, choices },
        link,
        shading,
      ];
    }
    case 'Drop':
      return [
        cells('fmlaRange', tr('Input range'), fmlaRange),
        link,
        number('dropLines', tr('Drop down lines')),
        shading,
      ];
    case 'List':
      return [cells('fmlaRange', tr('Input range'), fmlaRange), link, shading];
    case 'Spin':
    case 'Scroll':
      // Only a scroll bar has a track to press between its arrows, and so only it asks for the
      // page change.
      return [
        number('val', tr('Current value')),
        number('min', tr('Minimum value')),
        number('max', tr('Maximum value')),
        number('inc', tr('Incremental change')),
        ...(type === 'Scroll' ? [number('page', tr('Page change'))] : []),
        link,
        shading,
      ];
  }
}
