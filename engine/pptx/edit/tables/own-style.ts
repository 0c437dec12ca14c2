// Table styles of a deck's own, for tables that keep their look in another design.
import { newGuid } from '#core/bytes/new-guid.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { insertInOrder } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import type { Fill } from '#drawing/model/paint.ts';
import { makeColorElement } from '#drawing/write/color.ts';
import { fillElement } from '#drawing/write/fill.ts';
import { outlineElement } from '#drawing/write/outline.ts';
import { tableStyleList } from '#pptx/building/table-style-list.ts';
import type { TableStyle, TableStyleLine, TableStylePart } from '#pptx/deck-model/table.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { changeDeckParts } from '#pptx/stored/package/deck-store.ts';
import { emuPerPoint } from '#types/units.ts';

/** Adds a style that looks like this one, unless the deck has it already, and gives the id by which tables name it. */
export function addTableStyle(scope: EditScope, style: TableStyle): string {
  const styleId = newGuid();
  const element = create('a:tblStyle', { styleId, styleName: style.name });
  if (style.background) insertInOrder(element, create('a:tblBg', {}, [fillOf(style.background)]));
  for (const [name, look] of Object.entries(style.parts)) insertInOrder(element, partElement(name, look));
  const list = tableStyleList(scope.builder).slice(1);
  return changeDeckParts(scope.parts, parts => {
    const same = elements(first(parts.read(list))!).find(each => contentOf(each) === contentOf(element));
    if (same) return attribute(same, 'styleId')!;
    first(parts.write(list))!.children.push(element);
    return styleId;
  });
}

const contentOf = (style: LosslessNode) => elements(style).map(serialize).join('');
/** Pictures stay where they are: they belong to the part that shows them. */
const fillOf = (fill: Fill) =>
  create('a:fill', {}, [fillElement(fill.type === 'picture' ? undefined : fill)]);

function partElement(name: string, { text, borders = {}, fill }: TableStylePart): LosslessNode {
  const { bold, italic, color, font } = text ?? {};
  const letters = create(
    'a:tcTxStyle',
    {
      ...(bold !== undefined && { b: bold ? 'on' : 'off' }),
      ...(italic !== undefined && { i: italic ? 'on' : 'off' }),
    },
    [
      ...(font ? [create('a:fontRef', { idx: font }, [create('a:prstClr', { val: 'black' })])] : []),
      ...(color ? [makeColorElement(color)] : []),
    ],
  );
  const lines = create('a:tcBdr');
  for (const [edge, line] of Object.entries(borders))
    insertInOrder(lines, create(`a:${edge}`, {}, [lineElement(line)]));
  const cell = create('a:tcStyle', {}, [lines, ...(fill ? [fillOf(fill)] : [])]);
  return create(`a:${name}`, {}, [...(text ? [letters] : []), cell]);
}

const lineElement = ({ none, color, widthEmu, dash, compound }: TableStyleLine) =>
  outlineElement({
    ...(none && { none }),
    ...(color && { color }),
    ...(widthEmu !== undefined && { widthPt: widthEmu / emuPerPoint }),
    ...(dash && { dashStyle: dash }),
    ...(compound && { compound }),
  });
