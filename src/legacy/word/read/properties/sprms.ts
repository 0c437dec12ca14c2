// Formatting in old Word files is a list of changes, each of one property: a number that names it, and its new value.
import { remembered } from '#core/lists/remembered.ts';
import { i16, tried, u8, u16, u32 } from '#legacy/shared/bytes.ts';

/** One change. Its operand may be shorter than it should be in a damaged file. */
export interface Sprm {
  readonly opcode: number;
  readonly operand: Uint8Array;
}

const CHANGE_TABS = 0xc615;
const DEFINE_TABLE = 0xd608;
const fixedSizes = [1, 1, 2, 4, 2, 2, undefined, 3] as const;

/** The changes of a list in their order. The same list gives the same records. */
export const sprms = remembered((grpprl: Uint8Array): readonly Sprm[] =>
  walk(grpprl).map(({ sprm }) => sprm),
);

function walk(grpprl: Uint8Array): { readonly sprm: Sprm; readonly at: number }[] {
  const found: { readonly sprm: Sprm; readonly at: number }[] = [];
  for (let at = 0; at + 2 <= grpprl.length; ) {
    const opcode = u16(grpprl, at);
    const { from, size } = operandPlace(grpprl, opcode, at + 2);
    found.push({ at, sprm: { opcode, operand: grpprl.subarray(from, from + size) } });
    at = from + size;
  }
  return found;
}

/** The opcode's top three bits tell the operand's size; some operands tell it themselves. */
function operandPlace(grpprl: Uint8Array, opcode: number, at: number) {
  const fixed = fixedSizes[opcode >> 13];
  if (fixed !== undefined) return { from: at, size: fixed };
  const byte = (index: number) => grpprl[index] ?? 0;
  if (opcode === DEFINE_TABLE)
    return { from: at + 2, size: Math.max(0, (byte(at) | (byte(at + 1) << 8)) - 1) };
  const size = byte(at);
  if (opcode !== CHANGE_TABS || size !== 255) return { from: at + 1, size };
  const deleted = byte(at + 1);
  const added = byte(at + 2 + 4 * deleted);
  return { from: at + 1, size: 1 + 4 * deleted + 1 + 3 * added };
}

/**
 * The lists in force before a tracked change of formatting: all that stands before the wall. Nothing when the file kept
 * no earlier formatting.
 */
export function beforeWall(grpprls: readonly Uint8Array[], wall: number): readonly Uint8Array[] | undefined {
  for (const [index, grpprl] of grpprls.entries()) {
    const last = walk(grpprl).findLast(({ sprm }) => sprm.opcode === wall);
    if (last?.sprm.operand[0] === 1) return [...grpprls.slice(0, index), grpprl.subarray(0, last.at)];
  }
  return undefined;
}

/** What an operand says, as a number; nothing when it is cut short. */
export const byteOf = ({ operand }: Sprm): number | undefined => tried(() => u8(operand, 0));
export const signedOf = ({ operand }: Sprm): number | undefined => tried(() => i16(operand, 0));
export const wordOf = ({ operand }: Sprm): number | undefined => tried(() => u16(operand, 0));
export const longOf = ({ operand }: Sprm): number | undefined => tried(() => u32(operand, 0));
