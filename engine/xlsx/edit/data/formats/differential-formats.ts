// Formats that rules and filters refer to by their place in the stylesheet: added at the end, so that no place changes.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { contentKey } from '#core/lossless/content-key.ts';
import { create, elementMaker, renamedTree } from '#core/lossless/edit.ts';
import { first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace } from '#core/lossless/node.ts';
import { changeParts, editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import { numberFormatId } from '#xlsx/package/number-format-id.ts';
import { entriesOf } from '#xlsx/package/style-lists.ts';
import { stylesPart } from '#xlsx/package/styles-part.ts';

/** What a rule gives to a cell; what isn't named stays. Colors are "#RRGGBB". */
export interface RuleFormat {
  readonly bold?: boolean;
  readonly italic?: boolean;
  readonly strike?: boolean;
  readonly underline?: boolean;
  readonly color?: string;
  readonly fill?: string;
  readonly border?: string;
  readonly numberFormat?: string;
}

const beforeFormats = ['numFmts', 'fonts', 'fills', 'borders', 'cellStyleXfs', 'cellXfs', 'cellStyles'];

/** The stylesheet's list, made at its place when there is none. */
export function ensureDxfs(root: LosslessNode): LosslessNode {
  const present = first(root, 'dxfs');
  if (present) return present;
  const made = create(sameNamespace(root, 'dxfs'), { count: 0 });
  const last = root.children.findLastIndex(
    node => typeof node === 'object' && 'name' in node && beforeFormats.includes(localName(node)),
  );
  root.children.splice(last + 1, 0, made);
  return made;
}

/** The place of the format that `make` gives for the stylesheet; an equal one is used again. Call it within a step. */
export function addDifferential(step: WorkbookStep, make: (root: LosslessNode) => LosslessNode): number {
  const part = changeParts(step, parts => stylesPart(parts, step.book.part));
  let index = -1;
  editPart(step, part, root => {
    const format = make(root);
    const list = ensureDxfs(root);
    const formats = entriesOf(list);
    const text = contentKey(format);
    index = formats.findIndex(each => contentKey(each) === text);
    if (index >= 0) return false;
    index = formats.length;
    list.children.push(format);
    setAttribute(list, 'count', formats.length + 1);
    return true;
  });
  return index;
}

/** The place of a copied format in this workbook, whose own numbers it gives to number formats. */
export function pasteDifferential(step: WorkbookStep, copied: LosslessNode): number {
  return addDifferential(step, root => {
    const format = renamedTree(copied, name => sameNamespace(root, name));
    for (const each of walk(format, 'numFmt')) {
      const code = attribute(each, 'formatCode');
      if (code) setAttribute(each, 'numFmtId', numberFormatId(root, code));
    }
    return format;
  });
}

const opaque = (color: string) => `FF${color.slice(1).toUpperCase()}`;

/** The markup of a rule's format, in the namespace of the stylesheet or of an extension. */
export function differentialElement(
  root: LosslessNode,
  { bold, italic, strike, underline, color, fill, border, numberFormat }: RuleFormat,
): LosslessNode {
  const made = elementMaker(root);
  const flag = (name: string, on: boolean | undefined) =>
    on !== undefined && made(name, { val: on ? undefined : 0 });
  const font = [
    flag('b', bold),
    flag('i', italic),
    flag('strike', strike),
    underline !== undefined && made('u', { val: underline ? undefined : 'none' }),
    color !== undefined && made('color', { rgb: opaque(color) }),
  ];
  const line = (side: string) =>
    made(side, { style: 'thin' }, [border !== undefined && made('color', { rgb: opaque(border) })]);
  return made('dxf', {}, [
    font.some(Boolean) && made('font', {}, font),
    numberFormat !== undefined &&
      made('numFmt', { numFmtId: numberFormatId(root, numberFormat), formatCode: numberFormat }),
    fill !== undefined &&
      made('fill', {}, [made('patternFill', {}, [made('bgColor', { rgb: opaque(fill) })])]),
    border !== undefined && made('border', {}, ['left', 'right', 'top', 'bottom'].map(line)),
  ]);
}

/** The format by which a filter names a color; without one it stands for cells without a fill. */
export function filterColorElement(root: LosslessNode, color: string | undefined): LosslessNode {
  const made = elementMaker(root);
  const pattern = color
    ? made('patternFill', { patternType: 'solid' }, [
        made('fgColor', { rgb: opaque(color) }),
        made('bgColor', { rgb: 'FFFFFFFF' }),
      ])
    : made('patternFill', { patternType: 'none' }, [
        made('fgColor', { indexed: '64' }),
        made('bgColor', { indexed: '65' }),
      ]);
  return made('dxf', {}, [made('fill', {}, [pattern])]);
}

/** The format by which a sorted list names the color that comes first. */
export function sortColorElement(
  root: LosslessNode,
  ofCell: boolean,
  color: string | undefined,
): LosslessNode {
  const made = elementMaker(root);
  if (!color) return made('dxf');
  const rgb = opaque(color);
  if (!ofCell) return made('dxf', {}, [made('font', {}, [made('color', { rgb })])]);
  const colors = [made('fgColor', { rgb }), made('bgColor', { rgb })];
  return made('dxf', {}, [made('fill', {}, [made('patternFill', { patternType: 'solid' }, colors)])]);
}
