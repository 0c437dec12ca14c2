// What presentations answer to Review ▸ Language.
import { usualLanguage } from '#pages/shared/spelling/checked-words.ts';
import type { LanguageSource, TextLanguage } from '#pages/shared/spelling/language-commands.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import { allTargetsOn, targetsOn } from '#pages/slides/typing/all-texts.ts';
import { lookAt } from '#pages/slides/typing/edit-lines.ts';
import {
  changeCharacters,
  selectedTargets,
  textEdits,
  textLookOf,
} from '#pages/slides/typing/text-format.ts';
import { ordered, wholeText } from '#pages/slides/typing/text-range.ts';
import { linesOf, type TextTarget } from '#pages/slides/typing/text-target.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { ParagraphRange } from '#pptx/edit/text/paragraph-edits.ts';
import { formatCharacters } from '#pptx/edit/text/runs/line-runs.ts';

/** With nothing selected on the slide, all text of the slides is meant that are selected in the list. */
export function languageSource(view: SlideTools): LanguageSource {
  const look = textLookOf(view)?.characters;
  // The list counts only while no shape is selected. A selected shape without a text look
  // therefore leaves `shown` undefined and the command off, instead of changing whole slides.
  const slides = look || view.selected.length > 0 ? [] : slidesInList(view);
  const first = slides.flatMap(allTargetsOn)[0];
  const shown = look ?? (first && lookAt(linesOf(first)[0]!, 0));
  // Text that says nothing about proofing counts as checked.
  const now = { ...(shown?.lang && { language: shown.lang }), isChecked: shown?.noProof !== true };
  return {
    view,
    enabled: shown !== undefined && !view.readOnly,
    now,
    // Takes one of two ways. Whole texts get both values, with the one that isn't given filled in
    // from `now`: { language: 'de-DE' } on checked text sets de-DE and noProof false. Selected
    // characters get only what was given. With a selection, a change of `isChecked` alone always
    // goes the second way, so that a mix of languages in it stays as it is.
    change(step, { language, isChecked }) {
      const whole = look ? (language === undefined ? [] : wholeTexts(view)) : slides.map(textsOn);
      if (whole.length > 0)
        setLanguage(view, step, whole, {
          language: language ?? now.language ?? usualLanguage,
          isChecked: isChecked ?? now.isChecked,
        });
      else
        changeCharacters(view, step, () => ({
          ...(language !== undefined && { lang: language }),
          ...(isChecked !== undefined && { noProof: !isChecked }),
        }));
    },
  };
}

/**
 * Masters have no slides in this sense, so while they show nothing is offered for the list.
 */
const slidesInList = ({ deck, showsMasters, slideSelection }: SlideTools): readonly Slide[] =>
  showsMasters ? [] : slideSelection.map(index => deck.slides[index]!);

/**
 * What setLanguage changes on one slide, by shape id. `shapes` get an operation of their own,
 * while the text of `diagrams` is edited line by line.
 */
interface WholeTexts {
  readonly slide: Slide;
  readonly shapes: readonly number[];
  readonly diagrams?: readonly number[];
  /** All of them where it is missing. */
  readonly paragraphs?: ParagraphRange;
}

/**
 * The cells of a table are separate targets with the same shape id, and the table must get its
 * operation only once.
 */
const shapesOf = (targets: readonly TextTarget[]) => [...new Set(targets.map(({ shape }) => shape.id))];

const diagramsIn = (shapes: readonly SlideShape[]) =>
  shapes.filter(({ shapeType }) => shapeType === 'DIAGRAM').map(({ id }) => id);

/**
 * Cells count even when empty; other shapes need at least one line of text.
 */
const textsOn = (slide: Slide): WholeTexts => ({
  slide,
  shapes: shapesOf(targetsOn(slide).filter(({ shape, cell }) => cell || shape.textLines?.length)),
  diagrams: diagramsIn(slide.shapes),
});

/** Whole shapes, tables or paragraphs, when nothing less is selected. */
function wholeTexts(view: SlideTools): readonly WholeTexts[] {
  const { slide, selected } = view;
  const { open } = view.typing;
  // Cells are less than a whole table. The empty list sends the change to the selected characters
  // instead.
  if (!slide || view.selection.cells || open?.cell) return [];
  if (!open) return [{ slide, shapes: shapesOf(selectedTargets(view)), diagrams: diagramsIn(selected) }];
  const { start, end } = ordered(open.range);
  // From the start of paragraph 1 to the end of paragraph 3 gives [1, 3], and a range that stops
  // one letter earlier gives nothing. A caret in an empty paragraph is whole as well, since 0 is
  // both its start and its end.
  const isWhole = start.offset === 0 && end.offset === open.lines[end.paragraph]!.text.length;
  return isWhole ? [{ slide, shapes: [open.shape.id], paragraphs: [start.paragraph, end.paragraph] }] : [];
}

/** Also for what is typed behind the text, and for its dates. */
function setLanguage(
  view: SlideTools,
  step: string,
  texts: readonly WholeTexts[],
  { language: lang, isChecked }: TextLanguage,
): void {
  const said = { lang, noProof: !isChecked };
  // All slides and shapes go into one list and one edit, so the change has a single name.
  const operations = texts.flatMap(({ slide, shapes, diagrams = [], paragraphs }) => [
    ...shapes.map((shape): DeckOperation => {
      // Without `paragraphs` the operation is meant for all of the shape's text.
      const place = { slideIndex: slide.index, shapeId: String(shape), ...(paragraphs && { paragraphs }) };
      return { type: 'text.language', ...place, ...said };
    }),
    ...textEdits(view, lines => formatCharacters(lines, ordered(wholeText(lines)), () => said), slide, {
      shapes: diagrams,
    }).flatMap(each => each.operations),
  ]);
  void view.edit(operations, { name: step });
}
