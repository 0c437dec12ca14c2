// The letters of a chart's element.
import { colorField, type FormatField, formatField } from '#pages/shared/objects/panes/section.ts';
import { tr } from '#types/tr.ts';
import { type ElementFields, idOf } from './element-fields.ts';

/**
 * Makes the fields for an element's font, or none if the element has no font, which lets the
 * caller drop the whole section. Values are read from the font once, and each edit names a single
 * property: switching on bold sends `{ font: { bold: true } }` and doesn't mention the others. A
 * flag is shown as on only when it is exactly true. A missing size or color stays undefined so
 * that the field has no value, while missing character spacing is shown as 0, and a missing font
 * name as an empty text.
 */
export function letterFields(fields: ElementFields): readonly FormatField[] {
  const font = fields.now.font;
  if (!font) return [];
  const change = (label: string, key: string) => (value: unknown) =>
    fields.change(label, { font: { [key]: value } });
  type Flag = 'bold' | 'italic' | 'underline' | 'strikethrough' | 'smallCaps' | 'allCaps';
  const flag = (key: Flag, label: string) =>
    formatField<boolean>(
      { id: idOf(key), label, kind: 'switch', value: font[key] === true },
      change(label, key),
    );
  const size = tr('Font Size');
  return [
    formatField<string>(
      { id: 'fontName', label: tr('Font'), kind: 'font', value: font.fontName ?? '' },
      change(tr('Font'), 'fontName'),
    ),
    formatField<number>(
      {
        id: 'fontSize',
        label: size,
        kind: 'number',
        unit: 'pt',
        value: font.fontSize ?? undefined,
        least: 1,
        most: 400,
      },
      change(size, 'fontSize'),
    ),
    colorField(
      fields.editor,
      'textColor',
      tr('Font Color'),
      font.color ?? undefined,
      change(tr('Font Color'), 'color'),
    ),
    flag('bold', tr('Bold')),
    flag('italic', tr('Italic')),
    flag('underline', tr('Underline')),
    flag('strikethrough', tr('Strikethrough')),
    flag('smallCaps', tr('Small Caps')),
    flag('allCaps', tr('All Caps')),
    formatField<number>(
      {
        id: 'letterSpacing',
        label: tr('Character Spacing'),
        kind: 'number',
        unit: 'pt',
        value: font.letterSpacing ?? 0,
        least: -100,
        most: 400,
      },
      change(tr('Character Spacing'), 'letterSpacing'),
    ),
  ];
}
