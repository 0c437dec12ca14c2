// Boxes to check that old sheets hold as objects of another program: what they say lies in a stream that all sheets share.
import type { ArtRect } from '#legacy/art/shape.ts';
import { stretch, tried, u16, u32 } from '#legacy/shared/bytes.ts';
import type { FormulaContext } from '#legacy/workbook/formula/context.ts';
import { type ControlProperties, usualProperties } from '#xlsx/drawings/controls/form-control.ts';
import type { NewControl } from '#xlsx/edit/controls/insert-control.ts';
import { controlBox, reference } from './controls.ts';
import { embeddedObject, shortLetters } from './embedded-objects.ts';
import type { SheetObject } from './sheet-objects.ts';

const checkBoxClass = 'Forms.CheckBox.1';

/** Nothing for all other objects. `stored` is the stream with what such objects say. */
export function readEmbeddedCheckBox(
  object: SheetObject,
  rect: ArtRect,
  stored: Uint8Array | undefined,
  context: FormulaContext,
): NewControl | undefined {
  const { source, end: place } = embeddedObject(object) ?? {};
  if (!source?.includes(checkBoxClass) || !place || !stored) return undefined;
  const { data } = object.record;
  return tried(() => {
    const own = stretch(stored, u32(data, place), u32(data, place + 4));
    const link = place + 12 + u32(data, place + 8);
    const { value, caption } = readTexts(own);
    const properties: ControlProperties = {
      ...usualProperties('CheckBox'),
      checked: value === '1' ? 'Checked' : 'Unchecked',
      ...(u16(data, link) > 0 && { fmlaLink: reference(data, link + 2, context) }),
    };
    const label = caption ? [{ text: caption, family: 'Arial', size: 10, color: '#000000' }] : [];
    return { type: 'CheckBox', box: controlBox(rect), properties, label };
  });
}

/** How many bytes each property takes whose bit is set, in their order; each begins at a multiple of that. */
const sizes = [
  4, 4, 4, 4, 1, 1, 1, 1, 0, 2, 4, 2, 2, 2, 2, 2, 1, 1, 1, 0, 1, 1, 4, 4, 4, 4, 4, 2, 2, 2, 0, 0, 4,
] as const;
const bits = { size: 8, value: 22, caption: 23 } as const;

/** Behind the class and the version lies which properties are stated, then these, and in the end their texts. */
function readTexts(data: Uint8Array): { readonly value: string; readonly caption: string } {
  const start = 16;
  const mask = [u32(data, start + 4), u32(data, start + 8)] as const;
  const isStated = (bit: number) => ((mask[bit >> 5]! >>> (bit & 31)) & 1) === 1;
  const upTo = (at: number, size: number) => start + Math.ceil((at - start) / size) * size;
  const lengths = new Map<number, number>();
  let at = start + 12;
  for (const [bit, size] of sizes.entries()) {
    if (size === 0 || !isStated(bit)) continue;
    at = upTo(at, size);
    if (bit === bits.value || bit === bits.caption) lengths.set(bit, u32(data, at));
    at += size;
  }
  at = upTo(at, 4) + (isStated(bits.size) ? 8 : 0);
  const next = (bit: number): string => {
    const told = lengths.get(bit) ?? 0;
    const bytes = stretch(data, at, told & 0x7fff_ffff);
    at = upTo(at + bytes.length, 4);
    // The highest bit says that each letter has one byte.
    return told >>> 31 ? shortLetters(bytes) : new TextDecoder('utf-16le').decode(bytes);
  };
  return { value: next(bits.value), caption: next(bits.caption) };
}
