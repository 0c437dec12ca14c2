// The cell styles that a workbook's own stylesheet names.
import { attr, child, children, numberAttr } from '#core/xml/node.ts';
import type { CellStyle } from '#xlsx/model/style.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { readStyles } from './styles.ts';

export interface NamedStyle {
  readonly name: string;
  readonly builtinId?: number;
  readonly hidden: boolean;
  readonly style: CellStyle;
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
    const formats = readStyles(root, book.theme).named;
    found = children(child(root, 'cellStyles'), 'cellStyle').flatMap(node => {
      const style = formats[numberAttr(node, 'xfId', 0)];
      const builtinId = numberAttr(node, 'builtinId');
      if (!style) return [];
      return [
        {
          name: attr(node, 'name'),
          hidden: attr(node, 'hidden') === '1',
          style,
          ...(builtinId !== undefined && { builtinId }),
        },
      ];
    });
    known.set(version, found);
  }
  return found;
}
