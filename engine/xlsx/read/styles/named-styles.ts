// The cell styles that a workbook's own stylesheet names.
import { attr, child, children, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { CellStyle } from '#xlsx/model/style.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { ColorSource } from './colors.ts';
import { entriesOf, readStyles } from './styles.ts';

export interface NamedStyle {
  readonly name: string;
  readonly builtinId?: number;
  readonly hidden: boolean;
  readonly style: CellStyle;
  /** The elements that say so, and what their colors stand for. */
  readonly stored: {
    readonly format: XmlNode;
    readonly font: XmlNode | undefined;
    readonly fill: XmlNode | undefined;
    readonly border: XmlNode | undefined;
    readonly colors: ColorSource;
  };
}

const known = new WeakMap<object, readonly NamedStyle[]>();

/** In the order of the file; read once for each version of the stylesheet. */
export function namedStyles(book: Workbook): readonly NamedStyle[] {
  const source = book.package;
  const part = source.related(book.part, 'styles');
  const version = part && source.partVersion(part);
  if (!version) return [];
  let found = known.get(version);
  if (!found) {
    const root = source.xml(part);
    const { named, colors } = readStyles(root, book.theme);
    const formats = entriesOf(child(root, 'cellStyleXfs'), 'xf');
    const entry = (list: string, name: string, format: XmlNode) =>
      entriesOf(child(root, list), name)[numberAttr(format, `${name}Id`, 0)];
    found = children(child(root, 'cellStyles'), 'cellStyle').flatMap(node => {
      const place = numberAttr(node, 'xfId', 0);
      const [style, format] = [named[place], formats[place]];
      const builtinId = numberAttr(node, 'builtinId');
      if (!style || !format) return [];
      return [
        {
          name: attr(node, 'name'),
          hidden: attr(node, 'hidden') === '1',
          style,
          stored: {
            format,
            font: entry('fonts', 'font', format),
            fill: entry('fills', 'fill', format),
            border: entry('borders', 'border', format),
            colors,
          },
          ...(builtinId !== undefined && { builtinId }),
        },
      ];
    });
    known.set(version, found);
  }
  return found;
}
