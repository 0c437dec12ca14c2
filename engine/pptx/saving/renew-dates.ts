// Dates that keep themselves up to date say the day of the save in the file, too: whoever only shows it, such as a preview
// in a mail program, doesn't reckon them.
import { escapeText } from '#core/xml/entities.ts';
import { dateFieldText, isDateField } from '#formats/dates/date-field-text.ts';
import { childNamed, elementsNamed, plainAttribute } from '#pptx/building/find-elements.ts';
import { linkedPart } from '#pptx/building/package-links.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { statisticsOf } from '#pptx/properties/deck-statistics.ts';
import { type NativeElement, rootElement } from '#pptx/stored/markup/element.ts';
import { type Splice, spliced } from '#pptx/stored/markup/splice.ts';

/** Of all slides and notes. */
export function renewDates(builder: PptxBuilder, date: Date): void {
  const { parts } = builder;
  const slides = builder.getSlidePartPaths();
  const notes = slides.flatMap(path => linkedPart(parts, path, 'notesSlide') ?? []);
  for (const path of [...slides, ...notes]) {
    const text = statisticsOf(parts, path).hasFields ? builder.getPartXml(path) : undefined;
    if (!text) continue;
    const fields = elementsNamed(rootElement(text), 'fld');
    const renewed = spliced(
      text,
      fields.flatMap(field => dateOf(text, field, date) ?? []),
    );
    if (renewed !== text) builder.setPartXml(path, renewed);
  }
}

/** The text of a field, where it has one. */
function dateOf(text: string, field: NativeElement, date: Date): Splice | undefined {
  const type = plainAttribute(field, 'type')?.toLowerCase();
  const shown = childNamed(field, 't');
  if (type === undefined || !isDateField(type) || !shown || text[shown.openingEnd - 2] === '/')
    return undefined;
  const language = plainAttribute(childNamed(field, 'rPr'), 'lang');
  const next = escapeText(dateFieldText(type, language, date));
  const { openingEnd: start, closingStart: end } = shown;
  return text.slice(start, end) === next ? undefined : { start, end, text: next };
}
