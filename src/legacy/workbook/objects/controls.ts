// Buttons, boxes to check, lists and the like, with the cells that they belong to.
import type { ArtRect } from '#legacy/art/shape.ts';
import { i16, stretch, tried, u16 } from '#legacy/shared/bytes.ts';
import type { FormulaContext } from '#legacy/workbook/formula/context.ts';
import { formulaText } from '#legacy/workbook/formula/formula-text.ts';
import type { OldFont } from '#legacy/workbook/read/looks.ts';
import { emuPerPoint } from '#types/units.ts';
import {
  type ControlProperties,
  type ControlType,
  usualProperties,
} from '#xlsx/drawings/controls/form-control.ts';
import type { NewControl } from '#xlsx/edit/controls/insert-control.ts';
import type { ObjectText } from './object-text.ts';
import type { SheetObject } from './sheet-objects.ts';
import { type ColorOf, fontPieces } from './text-markup.ts';

/**
 * Keyed by the object's type number. A number that isn't here makes readControl return nothing.
 */
const types: Readonly<Record<number, ControlType>> = {
  7: 'Button',
  11: 'CheckBox',
  12: 'Radio',
  14: 'Label',
  16: 'Spin',
  17: 'Scroll',
  18: 'List',
  19: 'GBox',
  20: 'Drop',
};

/** The parts of an object's record that controls have. */
const part = { scrolling: 12, scrollLink: 14, checked: 18, list: 19, checkLink: 20 } as const;

export interface ControlSource {
  readonly fonts: readonly OldFont[];
  readonly colorOf: ColorOf;
  readonly context: FormulaContext;
}

/**
 * Place 0 stands for no alignment. Text that is missing, or a number past the end, comes to
 * undefined too, and the control then gets no align at all.
 */
const horizontals = [undefined, 'left', 'center', 'right'] as const;
const verticals = [undefined, 'top', 'center', 'bottom'] as const;

/** In points. */
export const controlBox = ({ left, top, right, bottom }: ArtRect): NewControl['box'] => ({
  x: left / emuPerPoint,
  y: top / emuPerPoint,
  width: (right - left) / emuPerPoint,
  height: (bottom - top) / emuPerPoint,
});

/** Nothing for kinds that workbooks of today don't have. */
export function readControl(
  { type: number, record }: SheetObject,
  rect: ArtRect,
  text: ObjectText | undefined,
  source: ControlSource,
): NewControl | undefined {
  const type = types[number];
  if (!type) return undefined;
  // Each piece keeps its own font. A line break goes before the first piece of every line except
  // the first, so the pieces joined together give the lines back.
  const label = (text?.text ? fontPieces(text, source.fonts) : []).flatMap((pieces, line) =>
    pieces.map((piece, index) => ({
      text: `${line > 0 && index === 0 ? '\n' : ''}${piece.text}`,
      family: piece.font?.name ?? 'Arial',
      size: piece.font?.size ?? 10,
      color: `#${(piece.font && source.colorOf(piece.font.color)) ?? '000000'}`,
    })),
  );
  // Both directions have to be known; one alone doesn't set an alignment.
  const [horizontal, vertical] = [horizontals[text?.horizontal ?? 0], verticals[text?.vertical ?? 0]];
  // What the record tells comes after the usual properties and so replaces them. A part that is
  // missing or can't be read leaves the usual value.
  return {
    type,
    box: controlBox(rect),
    properties: { ...usualProperties(type), ...readParts(record.data, source.context) },
    label,
    ...(horizontal && vertical && { align: { horizontal, vertical } }),
  };
}

/** What can be read of the parts, up to one that is damaged. */
function readParts(data: Uint8Array, context: FormulaContext): Partial<ControlProperties> {
  // Kept outside the guarded function, so that the parts read before a failure are not lost with
  // it.
  let found: Partial<ControlProperties> = {};
  tried(() => {
    // A part is a type word, a length word and a body, and type 0 ends the walk. A body of 8 bytes
    // moves the position by 12.
    for (let at = 0; u16(data, at) !== 0; at += 4 + u16(data, at + 2)) {
      found = { ...found, ...readPart(data, at, context) };
      // The size that the list's part tells is another one.
      if (u16(data, at) === part.list) break;
    }
  });
  return found;
}

function readPart(data: Uint8Array, at: number, context: FormulaContext): Partial<ControlProperties> {
  const body = at + 4;
  switch (u16(data, at)) {
    case part.checked:
      // The words 0, 1 and 2 pick the state; any other number counts as not checked.
      return {
        checked: (['Unchecked', 'Checked', 'Mixed'] as const)[u16(data, body)] ?? 'Unchecked',
        threeD: (u16(data, body + 6) & 1) === 0,
      };
    case part.scrolling:
      // The numbers are signed, so a range may start below zero. Direction and look are flags and
      // are read without a sign.
      return {
        val: i16(data, body + 4),
        min: i16(data, body + 6),
        max: i16(data, body + 8),
        inc: i16(data, body + 10),
        page: i16(data, body + 12),
        horiz: u16(data, body + 14) !== 0,
        threeD: (u16(data, body + 18) & 8) === 0,
      };
    case part.scrollLink:
    case part.checkLink:
      // A link that can't be converted becomes an empty text and doesn't end the walk.
      return { fmlaLink: reference(data, body, context) };
    case part.list: {
      // The formula block has its own length, and the other fields start behind it: a block of 15
      // bytes puts them at body + 17.
      const size = u16(data, body);
      const list = body + 2 + size;
      // Guarded by itself, because a short record may end before this word; the range and the
      // selection are then still kept. A count of 0 is dropped too, and the usual number of lines
      // stays.
      const lines = tried(() => u16(data, list + 10));
      return {
        ...(size > 0 && { fmlaRange: reference(data, body + 2, context) }),
        sel: u16(data, list + 2),
        ...(lines && { dropLines: lines }),
      };
    }
    // Unknown parts add nothing, and the walk goes on behind them.
    default:
      return {};
  }
}

/** The formula of a cell or an area, as it stands in parts of objects. */
export const reference = (data: Uint8Array, at: number, context: FormulaContext): string =>
  tried(() => formulaText(stretch(data, at + 6, u16(data, at)), new Uint8Array(), context)) ?? '';
