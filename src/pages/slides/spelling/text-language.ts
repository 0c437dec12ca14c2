// What presentations answer to Review ▸ Language.
import { usualLanguage } from '#pages/shared/spelling/checked-words.ts';
import type { LanguageSource, TextLanguage } from '#pages/shared/spelling/language-commands.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import { targetsOn } from '#pages/slides/typing/all-texts.ts';
import { lookAt } from '#pages/slides/typing/edit-lines.ts';
import { changeCharacters, selectedTargets, textLookOf } from '#pages/slides/typing/text-format.ts';
import { ordered } from '#pages/slides/typing/text-range.ts';
import { linesOf, type TextTarget } from '#pages/slides/typing/text-target.ts';
import type { ParagraphRange } from '#pptx/edit/text/paragraph-edits.ts';

/** With nothing selected on the slide, all text of the slides is meant that are selected in the list. */
export function languageSource(view: SlideTools): LanguageSource {
  const look = textLookOf(view)?.characters;
  const texts = look || view.selected.length > 0 ? [] : textsOfSlides(view);
  const [first] = texts[0]?.targets ?? [];
  const shown = look ?? (first && lookAt(linesOf(first)[0]!, 0));
  const now = { ...(shown?.lang && { language: shown.lang }), isChecked: shown?.noProof !== true };
  return {
    view,
    enabled: shown !== undefined && !view.readOnly,
    now,
    change(step, { language, isChecked }) {
      const said = {
        language: language ?? now.language ?? usualLanguage,
        isChecked: isChecked ?? now.isChecked,
      };
      const whole = language === undefined ? undefined : wholeTexts(view);
      if (!look)
        setLanguage(
          view,
          step,
          texts.map(({ slide, targets }) => ({ slide, shapes: shapesOf(targets) })),
          said,
        );
      else if (whole) setLanguage(view, step, [whole], said);
      else
        changeCharacters(view, step, () => ({
          ...(language !== undefined && { lang: language }),
          ...(isChecked !== undefined && { noProof: !isChecked }),
        }));
    },
  };
}

function textsOfSlides({ deck, showsMasters, slideSelection }: SlideTools) {
  const slides = showsMasters ? [] : slideSelection;
  return slides.flatMap(slide => {
    const targets = targetsOn(deck.slides[slide]!).filter(
      ({ shape, cell }) => cell || shape.textLines?.length,
    );
    return targets.length > 0 ? [{ slide, targets }] : [];
  });
}

const shapesOf = (targets: readonly TextTarget[]) => [...new Set(targets.map(({ shape }) => shape.id))];

interface WholeTexts {
  readonly slide: number;
  readonly shapes: readonly number[];
  /** All of them where it is missing. */
  readonly paragraphs?: ParagraphRange;
}

/** Whole shapes, tables or paragraphs, when nothing less is selected. */
function wholeTexts(view: SlideTools): WholeTexts | undefined {
  const { open } = view.typing;
  const { current: slide } = view;
  if (view.selection.cells || open?.cell) return undefined;
  if (!open) return { slide, shapes: shapesOf(selectedTargets(view)) };
  const { start, end } = ordered(open.range);
  const isWhole = start.offset === 0 && end.offset === open.lines[end.paragraph]!.text.length;
  return isWhole
    ? { slide, shapes: [open.shape.id], paragraphs: [start.paragraph, end.paragraph] }
    : undefined;
}

/** Also for what is typed behind the text, and for its dates. */
function setLanguage(
  view: SlideTools,
  step: string,
  texts: readonly WholeTexts[],
  { language, isChecked }: TextLanguage,
): void {
  const operations = texts.flatMap(({ slide: slideIndex, shapes, paragraphs }) =>
    shapes.map(
      shape =>
        ({
          type: 'text.language',
          slideIndex,
          shapeId: String(shape),
          lang: language,
          noProof: !isChecked,
          ...(paragraphs && { paragraphs }),
        }) as const,
    ),
  );
  void view.edit(operations, { name: step });
}
