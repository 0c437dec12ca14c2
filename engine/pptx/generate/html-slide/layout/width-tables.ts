// The widths of letters as numbers, for a place that has no fonts: they are measured where those are.
import { pageStyle, type TextLook } from '#pptx/generate/css/computed-style.ts';
import { type MeasureText, roughMeasure } from './inline.ts';

/** Of one family, in thousandths of an em. */
interface FamilyWidths {
  readonly regular: readonly number[];
  readonly bold: readonly number[];
  readonly lineHeight: number;
}

export type WidthTables = Readonly<Record<string, FamilyWidths>>;

/** The families that slides are usually written in. */
const families = [
  ...['Arial', 'Calibri', 'Cambria', 'Georgia', 'Times New Roman', 'Verdana', 'Tahoma', 'Courier New'],
  ...['Segoe UI', 'Trebuchet MS', 'Inter', 'Roboto', 'Helvetica', 'Aptos', 'Consolas'],
];

const range = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, index) => String.fromCharCode(from + index));
const characters = [...range(0x20, 0x7e), ...range(0xa0, 0x17f), ...'–—‘’‚“”„†•…‰‹›€™←→−≈≤≥✓'];
const places = new Map(characters.map((character, index) => [character, index]));

export function measureWidthTables(measure: MeasureText): WidthTables {
  const widths = (look: TextLook) => characters.map(each => Math.round(measure.widthPx(each, look)));
  return Object.fromEntries(
    families.map(family => {
      const look = { ...pageStyle.look, family, sizePx: 1000 };
      const lineHeight = Math.round(measure.lineHeightPx(look));
      return [family, { regular: widths(look), bold: widths({ ...look, bold: true }), lineHeight }];
    }),
  );
}

/** Measures by tables; other families count as the first. */
export function tableMeasure(tables: WidthTables): MeasureText {
  const byName = new Map(Object.entries(tables).map(([name, widths]) => [name.toLowerCase(), widths]));
  const of = ({ family = '' }: TextLook) => byName.get(family.toLowerCase()) ?? tables[families[0]!];
  return {
    widthPx(text, look) {
      const widths = of(look)?.[look.bold ? 'bold' : 'regular'];
      if (!widths) return roughMeasure.widthPx(text, look);
      let width = 0;
      let count = 0;
      for (const character of text) {
        const place = places.get(character);
        width += place === undefined ? 1000 : widths[place]!;
        count++;
      }
      return (width / 1000) * look.sizePx + count * look.letterSpacingPx;
    },
    lineHeightPx: look => ((of(look)?.lineHeight ?? 1200) / 1000) * look.sizePx,
  };
}
