// Texts that are nothing but a slide number or a date show the current one.

import { remembered } from '#core/lists/remembered.ts';
import type { SlideTextLine } from '#drawing/model/text.ts';
import { dateFieldText, isDateField } from '#formats/dates/date-field-text.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { ShapeBuildContext } from '#viewer/context/build-context.ts';

type FieldContext = Pick<ShapeBuildContext, 'slideIndex' | 'firstSlideNum' | 'masterPlaceholder' | 'now'>;

const textsPerShape = 16;

/** A shape that didn't change keeps its prepared record for each text, so that its layout is found again. */
const prepared = remembered((_: SlideShape): Map<string, SlideShape> => new Map());

/** The shape with the text of its field, or the very same shape when it has none. */
export function shapeWithAutoFields(shape: SlideShape, context: FieldContext): SlideShape {
  const text = fieldText(shape, context);
  if (text === undefined || text === shape.textContent) return shape;
  const texts = prepared(shape);
  const known = texts.get(text) ?? withText(shape, text);
  texts.delete(text);
  if (texts.size >= textsPerShape) texts.delete(texts.keys().next().value!);
  texts.set(text, known);
  return known;
}

function fieldText(shape: SlideShape, context: FieldContext): string | undefined {
  const type = shape.autoField?.toLowerCase();
  const lines = shape.textLines;
  if (type === undefined || (lines && (lines.length !== 1 || lines[0]!.runs.length > 1))) return undefined;
  if (type === 'slidenum') {
    return context.masterPlaceholder ? undefined : String(context.slideIndex + context.firstSlideNum);
  }
  return isDateField(type) ? dateFieldText(type, shape.autoFieldLocale, context.now) : undefined;
}

function withText(shape: SlideShape, text: string): SlideShape {
  const { runs = [], ...line }: Partial<SlideTextLine> = shape.textLines?.[0] ?? {};
  const fontSize = line.fontSize ?? shape.fontSizePt;
  return {
    ...shape,
    textContent: text,
    textLines: [
      {
        ...line,
        ...(fontSize !== undefined && { fontSize }),
        bold: line.bold ?? shape.fontBold ?? false,
        text,
        level: 0,
        runs: runs.slice(0, 1).map(run => ({ ...run, text })),
      },
    ],
  };
}
