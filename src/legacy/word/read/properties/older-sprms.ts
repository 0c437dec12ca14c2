// The lists of changes of Word 6 and 95 name properties by one byte. They are written anew in the later form, so that
// nothing else needs to know them.
import { tried, u8, u16 } from '#legacy/shared/bytes.ts';
import { brc80FromWord6 } from './looks.ts';

/** Changes that differ by their number alone; the new number tells how long the operand is. */
const same: ReadonlyMap<number, number> = new Map([
  [2, 0x4600],
  [4, 0x2602],
  [5, 0x2403],
  [7, 0x2405],
  [8, 0x2406],
  [9, 0x2407],
  [12, 0xc63e],
  [13, 0x240d],
  [14, 0x240c],
  [15, 0xc60d],
  [16, 0x840e],
  [17, 0x840f],
  [18, 0x4610],
  [19, 0x8411],
  [20, 0x6412],
  [21, 0xa413],
  [22, 0xa414],
  [23, 0xc615],
  [24, 0x2416],
  [25, 0x2417],
  [26, 0x8418],
  [27, 0x8419],
  [28, 0x841a],
  [29, 0x261b],
  [37, 0x2423],
  [44, 0x242a],
  [45, 0x442b],
  [46, 0x442c],
  [47, 0x442d],
  [48, 0x842e],
  [49, 0x842f],
  [50, 0x2430],
  [51, 0x2431],
  [65, 0x0800],
  [66, 0x0801],
  [67, 0x0802],
  [69, 0x4804],
  [70, 0x6805],
  [71, 0x0806],
  [75, 0x080a],
  [80, 0x4a30],
  [85, 0x0835],
  [86, 0x0836],
  [87, 0x0837],
  [88, 0x0838],
  [89, 0x0839],
  [90, 0x083a],
  [91, 0x083b],
  [92, 0x083c],
  [94, 0x2a3e],
  [96, 0x8840],
  [97, 0x486d],
  [98, 0x2a42],
  [104, 0x2a48],
  [107, 0x484b],
  [117, 0x0855],
  [118, 0x0856],
  [131, 0x3000],
  [132, 0x3001],
  [136, 0xf203],
  [137, 0xf204],
  [138, 0x3005],
  [139, 0x3006],
  [140, 0x5007],
  [141, 0x5008],
  [142, 0x3009],
  [143, 0x300a],
  [144, 0x500b],
  [145, 0x900c],
  [147, 0x300e],
  [150, 0x3011],
  [152, 0x3013],
  [153, 0x3014],
  [154, 0x5015],
  [155, 0x9016],
  [156, 0xb017],
  [157, 0xb018],
  [158, 0x3019],
  [159, 0x301a],
  [160, 0x501b],
  [161, 0x501c],
  [162, 0x301d],
  [164, 0xb01f],
  [165, 0xb020],
  [166, 0xb021],
  [167, 0xb022],
  [168, 0x9023],
  [169, 0x9024],
  [170, 0xb025],
  [182, 0x5400],
  [183, 0x9601],
  [184, 0x9602],
  [185, 0x3403],
  [186, 0x3404],
  [189, 0x9407],
  [191, 0xd609],
  [192, 0x740a],
  [194, 0x7621],
  [195, 0x5622],
  [196, 0x7623],
  [197, 0x5624],
  [198, 0x5625],
  [200, 0x7627],
]);

/** Operand sizes where the new number doesn't tell them; 0 for those that begin with their size. */
const sizes: ReadonlyMap<number, number> = new Map([
  ...[3, 64, 68, 74, 77, 79, 81, 82, 103, 105, 106, 108, 113, 115, 116, 120, 133, 188, 207].map(
    op => [op, 0] as const,
  ),
  ...[6, 10, 11, 72, 99, 100, 101, 102, 119, 146, 151].map(op => [op, 1] as const),
  ...[
    30, 31, 32, 33, 34, 35, 36, 38, 39, 40, 41, 42, 43, 72, 93, 109, 110, 111, 112, 121, 122, 123, 124, 148,
    149, 171,
  ].map(op => [op, 2] as const),
  [73, 3],
  [95, 3],
  [187, 12],
  [193, 5],
  [199, 5],
]);
const plain = new Set([0, 52, 83]);

/** The new size of operands: by the top three bits of the new number; 0 for those that begin with their size. */
const newSizes = [1, 1, 2, 4, 2, 2, 0, 3];

const word = (value: number) => [value & 255, (value >> 8) & 255];
const change = (opcode: number, ...operand: readonly number[]) => [...word(opcode), ...operand];
const borders = (operand: Uint8Array, at: number, count: number) =>
  Array.from({ length: count }, (_, index) => [...brc80FromWord6(u16(operand, at + index * 2))]).flat();

const paragraphBorders = [0x6424, 0x6425, 0x6426, 0x6427, 0x6428, 0x6629];

/** Changes whose operands have another form by now. */
const rewritten: ReadonlyMap<number, (operand: Uint8Array) => readonly number[]> = new Map([
  ...paragraphBorders.map(
    (opcode, index) =>
      [38 + index, (operand: Uint8Array) => change(opcode, ...borders(operand, 0, 1))] as const,
  ),
  [68, operand => change(0x6a03, ...operand.subarray(0, 4))],
  [74, operand => change(0x6a09, u8(operand, 0), u8(operand, 1), u8(operand, 2), 0xf0)],
  [83, () => change(0x2a33, 0)],
  // One font for letters of all kinds.
  [93, operand => [0x4a4f, 0x4a50, 0x4a51].flatMap(opcode => change(opcode, ...operand))],
  [
    95,
    operand => [
      ...(u8(operand, 0) === 0 ? [] : change(0x4a43, u8(operand, 0), 0)),
      ...(u8(operand, 2) === 128 ? [] : change(0x4845, ...signed(u8(operand, 2)))),
    ],
  ],
  [99, operand => change(0x4a43, u8(operand, 0), 0)],
  [101, operand => change(0x4845, ...signed(u8(operand, 0)))],
  [187, operand => change(0xd605, 24, ...borders(operand, 0, 6))],
  [190, tableDefinition],
  [193, operand => change(0xd620, 7, ...operand.subarray(0, 3), ...borders(operand, 3, 1))],
]);

const signed = (byte: number) => [byte, byte > 127 ? 255 : 0];

/** Cells have ten bytes, and those of today twenty. */
function tableDefinition(operand: Uint8Array): readonly number[] {
  const count = u8(operand, 0);
  const from = 1 + (count + 1) * 2;
  const cells = Array.from({ length: count }, (_, index) => {
    const at = from + index * 10;
    if (at + 10 > operand.length) return [];
    return [operand[at]! & 3, 0, 0, 0, ...borders(operand, at + 2, 4)];
  }).flat();
  const all = [...operand.subarray(0, from), ...cells];
  return change(0xd608, ...word(all.length + 1), ...all);
}

/** The same changes in the later form; those that nobody needs are left out, and so is all behind damage. */
export function modernGrpprl(old: Uint8Array): Uint8Array {
  const all: number[] = [];
  for (let at = 0; at < old.length; ) {
    const op = old[at]!;
    const place = tried(() => operandPlace(old, op, at + 1));
    if (!place) break;
    const operand = old.subarray(place.from, place.from + place.size);
    const opcode = same.get(op);
    const written =
      opcode === undefined
        ? tried(() => rewritten.get(op)?.(operand))
        : change(opcode, ...old.subarray(at + 1, place.from), ...operand);
    if (written) all.push(...written);
    at = place.from + place.size;
  }
  return Uint8Array.from(all);
}

function operandPlace(old: Uint8Array, op: number, at: number) {
  if (plain.has(op)) return { from: at, size: 0 };
  if (op === 190) return { from: at + 2, size: Math.max(0, u16(old, at) - 1) };
  const opcode = same.get(op);
  const fixed = opcode === undefined ? sizes.get(op) : newSizes[opcode >> 13];
  if (fixed === undefined) throw new Error(`No change of Word 6 has the number ${op}`);
  if (fixed > 0) return { from: at, size: fixed };
  const size = u8(old, at);
  if (op !== 23 || size !== 255) return { from: at + 1, size };
  const deleted = u8(old, at + 1);
  return { from: at + 1, size: 2 + 4 * deleted + 3 * u8(old, at + 2 + 4 * deleted) };
}
