// The looks that conditional formats lay over cells: only what they change is stored.
import { escapeXml } from '#core/xml/entities.ts';
import { i32, stretch, u8, u16, u32 } from '#legacy/shared/bytes.ts';
import { attributes } from '#legacy/shared/markup.ts';
import { longText } from '#legacy/workbook/records/texts.ts';
import { colorMarkup } from '#legacy/workbook/write/colors.ts';
import { edgeStyles, patterns } from '#legacy/workbook/write/styles.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';

export interface DifferentialFormat {
  /** The elements of the new format, in their order. */
  readonly markup: string;
  /** Where it ends in the record. */
  readonly end: number;
}

/** Sections that follow, by the bits that announce them. */
const has = { number: 25, font: 26, alignment: 27, border: 28, pattern: 29, protection: 30 } as const;
/**
 * Bytes that each section takes. The number format is missing here because its length is stored in
 * the record or depends on its kind.
 */
const sizes = { font: 118, alignment: 8, border: 8, pattern: 4, protection: 2 } as const;

/** `numberFormat` gives the code of a number format by its number. */
export function readDxfn(
  data: Uint8Array,
  at: number,
  numberFormat: (index: number) => string | undefined,
): DifferentialFormat {
  const flags = u32(data, at);
  const isOn = (bit: number) => ((flags >>> bit) & 1) === 1;
  // Four bytes of flags and two more come first, so the sections start at 6.
  let next = at + 6;
  let number = '';
  if (isOn(has.number)) {
    const isOwn = (u16(data, at + 4) & 1) === 1;
    // An own code starts with its length in two bytes, which count themselves too, and gets the
    // number 164. Otherwise two bytes are there, the second of them the number of a known format.
    const [id, code] = isOwn ? [164, longText(data, next + 2).text] : [u8(data, next + 1), undefined];
    const formatCode = code ?? numberFormat(id);
    if (formatCode !== undefined)
      number = `<numFmt numFmtId="${id}" formatCode="${escapeXml(escapedText(formatCode))}"/>`;
    next += isOwn ? u16(data, next) : 2;
  }
  // Moves `next` behind the section even if the caller drops the result, so the calls must stand
  // in the order of the record.
  const section = (name: keyof typeof sizes): Uint8Array | undefined => {
    if (!isOn(has[name])) return undefined;
    next += sizes[name];
    return stretch(data, next - sizes[name], sizes[name]);
  };
  const font = section('font');
  // Called only to step over its bytes. Without this the border would be read 8 bytes too early.
  section('alignment');
  const border = section('border');
  const pattern = section('pattern');
  section('protection');
  // The new format wants the number format behind the font and the fill before the border, unlike
  // the record.
  const markup = [
    font ? fontMarkup(font) : '',
    number,
    pattern ? patternMarkup(pattern, isOn) : '',
    border ? borderMarkup(border, isOn) : '',
  ].join('');
  return { markup, end: next };
}

const unset = 0xffffffff;

function fontMarkup(data: Uint8Array): string {
  const [style, kept] = [u32(data, 68), u32(data, 88)];
  // What is marked as kept isn't changed.
  const isChanged = (at: number) => u32(data, at) === 0;
  // With `kept` 0, a set bit 2 in `style` gives `<i/>` and a cleared one `<i val="0"/>`, which
  // turns italics off. Leaving the element out would mean no change.
  const mark = (name: string, bit: number) =>
    (kept & bit) === 0 ? `<${name}${style & bit ? '' : ' val="0"'}/>` : '';
  const underline = u8(data, 76);
  // Read as signed, since a negative number means that no color is set.
  const color = i32(data, 80);
  // Heights are in twentieths of a point: 220 gives 11.
  const height = u32(data, 64);
  return [
    '<font>',
    isChanged(100) ? `<b${u16(data, 72) >= 600 ? '' : ' val="0"'}/>` : '',
    mark('i', 2),
    mark('strike', 0x80),
    isChanged(96) ? `<u${attributes({ val: ['none', undefined, 'double'][underline] })}/>` : '',
    height === unset ? '' : `<sz val="${height / 20}"/>`,
    color >= 0 ? colorMarkup('color', color) : '',
    '</font>',
  ].join('');
}

/** The colors of a pattern: for a plain fill the one behind it. */
function patternMarkup(data: Uint8Array, isKept: (bit: number) => boolean): string {
  // Two colors of seven bits share the word: 0x508 holds 8 in front and 10 behind.
  const colors = u16(data, 2);
  const type = isKept(16) ? undefined : patterns[u16(data, 0) >> 10];
  const front = isKept(17) ? '' : colorMarkup('fgColor', colors & 0x7f);
  const back = isKept(18) ? '' : colorMarkup('bgColor', (colors >> 7) & 0x7f);
  return `<fill><patternFill${attributes({ patternType: type })}>${front}${back}</patternFill></fill>`;
}

/**
 * Each side has four bits for its style, so `styles` 0x0021 gives left 1, right 2 and nothing for
 * top and bottom.
 */
function borderMarkup(data: Uint8Array, isKept: (bit: number) => boolean): string {
  const [styles, colors, ends] = [u16(data, 0), u16(data, 2), u32(data, 4)];
  const sides = [
    ['left', 10, styles & 15, colors & 0x7f],
    ['right', 11, (styles >> 4) & 15, (colors >> 7) & 0x7f],
    ['top', 12, (styles >> 8) & 15, ends & 0x7f],
    ['bottom', 13, (styles >> 12) & 15, (ends >> 7) & 0x7f],
  ] as const;
  const edges = sides.map(([name, bit, style, color]) => {
    // A kept side writes nothing, while a changed side without a style writes an empty element,
    // which takes the line away.
    if (isKept(bit)) return '';
    const type = style > 0 ? edgeStyles[style] : undefined;
    return type ? `<${name} style="${type}">${colorMarkup('color', color)}</${name}>` : `<${name}/>`;
  });
  return `<border>${edges.join('')}</border>`;
}
