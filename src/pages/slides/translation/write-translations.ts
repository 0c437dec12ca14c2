// Puts translations in the place of texts, as one step, and finds those that no longer fit their shapes.
import type { SlideTextLine } from '#drawing/model/text.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import { linesOf, type TextTarget, writtenText } from '#pages/slides/typing/text-target.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { tr } from '#types/tr.ts';
import { markedText, translatedLine } from './marked-text.ts';
import type { OtherTexts } from './other-texts.ts';

/** A text on a slide by its names, since slides change while a model is at work. */
export interface Place {
  readonly slide: number;
  readonly target: TextTarget;
}

export interface Translations {
  /** By what they stand for. */
  readonly translations: ReadonlyMap<string, string>;
  readonly language: string;
}

/** Answers the names of shapes whose text is too long for them now. */
export function writeTranslations(
  view: SlideEditor,
  { places, others }: { readonly places: readonly Place[]; readonly others: readonly OtherTexts[] },
  translated: Translations,
): readonly string[] {
  // A copy that takes in each change at once. When two places are cells of the same table, the
  // second starts from the shape that the first one wrote and doesn't undo it.
  const slides = [...view.deck.slides];
  const operations: DeckOperation[] = [];
  const changed = new Map<string, Changed>();
  for (const { slide: index, target } of places) {
    const slide = slides[index];
    // The shape is looked up by its id, as the one in `target` can be out of date by now. If it or
    // its slide is gone, the place is passed over.
    const shape = slide?.shapes.find(({ id }) => id === target.shape.id);
    if (!slide || !shape) continue;
    const now = { shape, cell: target.cell };
    const before = linesOf(now);
    const after = before.map(line => translatedText(line, translated));
    // `translatedText` hands back the same object for a line that it leaves alone, so comparing by
    // identity is enough to find places without a change.
    if (after.every((line, at) => line === before[at])) continue;
    const written = writtenText(view, slide, now, after);
    const next = {
      ...slide,
      shapes: slide.shapes.map(each => (each === shape ? written.shape : each)),
    };
    slides[index] = next;
    operations.push(...written.operations);
    const key = `${index} ${shape.id}`;
    // A shape with several places keeps the `before` of its first change, so that its original
    // length is counted from the text before any translation.
    changed.set(key, { before: changed.get(key)?.before ?? shape, after: written.shape, slide: next });
  }
  // Room is measured after the loop, once for each shape and with all its new text in place.
  const crowded = [...changed.values()].filter(({ slide, after }) => isCrowded(view, slide, after));
  operations.push(
    ...[...changed.values()].flatMap(each => overflowMark(each, crowded.includes(each))),
    ...others.flatMap(other => otherTexts(other, translated)),
  );
  // Texts, overflow marks, charts and notes go into one edit, so that a single undo takes all of
  // it back.
  void view.edit(operations, { name: tr('Translate'), foreseen: { ...view.deck, slides } });
  return crowded.map(({ slide, after }) =>
    tr('Slide {number}: {name}', { number: slide.index + 1, name: after.name }),
  );
}

interface Changed {
  readonly slide: Slide;
  readonly before: SlideShape;
  readonly after: SlideShape;
}

function translatedText(line: SlideTextLine, { translations, language }: Translations): SlideTextLine {
  const text = markedText(line);
  // The marked text is the key, so it has to be made here just as it was when the translations
  // were asked for. A line whose text has changed in between finds no entry and stays.
  const translation = text === undefined ? undefined : translations.get(text);
  return translation === undefined ? line : translatedLine(line, translation, language);
}

function otherTexts(
  { texts, write }: OtherTexts,
  { translations, language }: Translations,
): readonly DeckOperation[] {
  const next = texts.map(text => translations.get(text) ?? null);
  // If none of its texts has a translation, a chart or the notes get no operation.
  return next.every(text => text === null) ? [] : [write(next, language)];
}

/** Tables and shapes that grow with their text always have room for it. */
function isCrowded(view: SlideEditor, slide: Slide, shape: SlideShape): boolean {
  if (shape.tableData || shape.autoSize === 'SHAPE_TO_FIT_TEXT') return false;
  // One unit of tolerance keeps rounding from counting as overflow: for a height of 40, a text of
  // 41 still fits and one of 41.5 doesn't.
  return view.session.text(slide, shape).fittedHeight > shape.height + 1;
}

/** The file tells it to whoever opens it next. */
function overflowMark({ slide, before, after }: Changed, isFull: boolean): readonly DeckOperation[] {
  // A shape that fits but still has a mark from an earlier translation gets null counts in place
  // of the old ones. One that fits and has no mark needs no operation.
  if (!isFull && before.translatedLength === undefined) return [];
  const counts = {
    originalCharCount: before.textContent.length,
    translatedCharCount: after.textContent.length,
  };
  return [
    {
      type: 'shape.translationOverflow',
      slideIndex: slide.index,
      shapeId: String(after.id),
      counts: isFull ? counts : null,
    },
  ];
}
