// The cell styles that a workbook's own stylesheet names.
import { remembered } from '#core/lists/remembered.ts';
import { attr, child, children, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { CellStyle } from '#xlsx/model/style.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { ColorSource } from './colors.ts';
import { entriesOf, readStyles } from './styles.ts';

export interface NamedStyle {
  readonly name: string;
  readonly builtinId?: number;
  readonly hidden: boolean;
  /** Its format's place among `cellStyleXfs`. */
  readonly place: number;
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

interface Styles {
  readonly named: readonly NamedStyle[];
  /** For each stored cell format, the place of the style that it follows. */
  readonly followed: readonly number[];
}

/** In the order of the file. */
export const namedStyles = (book: Workbook): readonly NamedStyle[] => stylesOf(book)?.named ?? [];

/** The style that a cell format follows, by its name; built-in ones may have another in the file. */
export function followedStyle(book: Workbook, format: number): Pick<NamedStyle, 'name' | 'builtinId'> {
  const normal = { name: 'Normal', builtinId: 0 };
  const made = book.formats.madeFrom(format);
  if (made?.patch.cellStyle) return made.patch.cellStyle;
  const styles = stylesOf(book);
  const place = styles?.followed[made?.base ?? format] ?? 0;
  return styles?.named.find(each => each.place === place) ?? normal;
}

function stylesOf(book: Workbook): Styles | undefined {
  const source = book.package;
  const part = source.related(book.part, 'styles');
  const version = part && source.partVersion(part);
  return version ? stylesIn(version, book, part) : undefined;
}

/** Read once for each version of the stylesheet. */
const stylesIn = remembered((_version: object, book: Workbook, part: string): Styles => {
  const root = book.package.xml(part);
  const followed = entriesOf(child(root, 'cellXfs'), 'xf').map(xf => numberAttr(xf, 'xfId', 0));
  const { named, colors } = readStyles(root, book.theme);
  const formats = entriesOf(child(root, 'cellStyleXfs'), 'xf');
  const entry = (list: string, name: string, format: XmlNode) =>
    entriesOf(child(root, list), name)[numberAttr(format, `${name}Id`, 0)];
  const all = children(child(root, 'cellStyles'), 'cellStyle').flatMap(node => {
    const place = numberAttr(node, 'xfId', 0);
    const [style, format] = [named[place], formats[place]];
    const builtinId = numberAttr(node, 'builtinId');
    if (!style || !format) return [];
    return [
      {
        name: attr(node, 'name'),
        hidden: attr(node, 'hidden') === '1',
        place,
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
  return { named: all, followed };
});
