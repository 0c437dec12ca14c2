// Header, date, footer and number in the corners of printed notes and handouts.
import { dateFieldText, isDateField } from '#formats/dates/date-field-text.ts';
import type { NotesPageField } from '#pptx/deck-model/notes.ts';
import type { Primitive, Scene, SceneFont } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';

/** From the paper's edges. */
const margin = { side: 36, top: 26, bottom: 18 };
const font: SceneFont = { family: 'Calibri', size: 10, color: '#000000' };

/** Where nobody has chosen what handouts and notes pages show. */
export const usualFields: readonly NotesPageField[] = [{ type: 'sldNum', field: 'slidenum' }];

/** The page with its corners; `number` is its own. */
export function withCorners(
  page: Scene,
  fields: readonly NotesPageField[] | undefined,
  number: number,
  measure: TextMeasurer,
): Scene {
  if (!fields?.length) return page;
  const corners = fields.flatMap(({ type, text: stored = '', field, lang }): Primitive[] => {
    const date = isDateField(field) && dateFieldText(field!, lang, new Date());
    const text = field === 'slidenum' ? String(number) : date || stored;
    if (!text) return [];
    const width = measure.measure(text, font);
    const isRight = type === 'dt' || type === 'sldNum';
    const isTop = type === 'hdr' || type === 'dt';
    return [
      {
        kind: 'text',
        x: isRight ? page.width - margin.side - width : margin.side,
        y: isTop ? margin.top : page.height - margin.bottom,
        text,
        font,
        layoutWidth: width,
      },
    ];
  });
  return { ...page, primitives: [...page.primitives, ...corners] };
}
