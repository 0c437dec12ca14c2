// The definition of a table style, as the list of a deck's styles holds it.
import { insertInOrder } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { Fill } from '#drawing/model/paint.ts';
import { makeColorElement } from '#drawing/write/color.ts';
import { fillElement } from '#drawing/write/fill.ts';
import { outlineElement } from '#drawing/write/outline.ts';
import type { TableStyle, TableStyleLine, TableStylePart } from '#pptx/deck-model/table.ts';
import { emuPerPoint } from '#types/units.ts';

/**
 * The order of the keys in parts doesn't matter, because insertInOrder chooses the place of each
 * element. The keys themselves become element names, so they must be names that the format knows.
 */
export function tableStyleElement({ id, name, background, parts }: TableStyle): LosslessNode {
  const element = create('a:tblStyle', { styleId: id, styleName: name });
  if (background) insertInOrder(element, create('a:tblBg', {}, [fillOf(background)]));
  for (const [part, look] of Object.entries(parts)) insertInOrder(element, partElement(part, look));
  return element;
}

/** Pictures stay where they are: they belong to the part that shows them. */
const fillOf = (fill: Fill) =>
  create('a:fill', {}, [fillElement(fill.type === 'picture' ? undefined : fill)]);

/**
 * An undefined bold or italic writes no attribute, while false writes "off". A text without any
 * settings still gives an empty a:tcTxStyle; only a missing text leaves it out.
 */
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
  // The borders element is written even when it is empty, and stands before the fill.
  const cell = create('a:tcStyle', {}, [lines, ...(fill ? [fillOf(fill)] : [])]);
  return create(`a:${name}`, {}, [...(text ? [letters] : []), cell]);
}

/**
 * Widths turn from EMU into points, so 12700 becomes 1. The width is tested against undefined so
 * that 0 is still passed on; the other settings are left out when they are falsy.
 */
const lineElement = ({ none, color, widthEmu, dash, compound }: TableStyleLine) =>
  outlineElement({
    ...(none && { none }),
    ...(color && { color }),
    ...(widthEmu !== undefined && { widthPt: widthEmu / emuPerPoint }),
    ...(dash && { dashStyle: dash }),
    ...(compound && { compound }),
  });
