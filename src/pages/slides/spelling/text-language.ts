// What presentations answer to Review ▸ Language.
import type { LanguageSource, TextLanguage } from '#pages/shared/spelling/language-commands.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import { changeCharacters, selectedTargets, textLookOf } from '#pages/slides/typing/text-format.ts';
import { ordered } from '#pages/slides/typing/text-range.ts';
import type { ParagraphRange } from '#pptx/edit/text/paragraph-edits.ts';

export function languageSource(view: SlideTools): LanguageSource {
  const look = textLookOf(view)?.characters;
  const now = { ...(look?.lang && { language: look.lang }), isChecked: look?.noProof !== true };
  return {
    view,
    enabled: look !== undefined && !view.readOnly,
    now,
    change(step, { language, isChecked }) {
      const whole = language === undefined ? undefined : wholeTexts(view);
      if (whole)
        setLanguage(view, step, whole, { language: language!, isChecked: isChecked ?? now.isChecked });
      else
        changeCharacters(view, step, () => ({
          ...(language !== undefined && { lang: language }),
          ...(isChecked !== undefined && { noProof: !isChecked }),
        }));
    },
  };
}

interface WholeTexts {
  readonly shapes: readonly number[];
  /** All of them where it is missing. */
  readonly paragraphs?: ParagraphRange;
}

/** Whole shapes, tables or paragraphs, when nothing less is selected. */
function wholeTexts(view: SlideTools): WholeTexts | undefined {
  const { open } = view.typing;
  if (view.selection.cells || open?.cell) return undefined;
  if (!open) return { shapes: [...new Set(selectedTargets(view).map(({ shape }) => shape.id))] };
  const { start, end } = ordered(open.range);
  const isWhole = start.offset === 0 && end.offset === open.lines[end.paragraph]!.text.length;
  return isWhole ? { shapes: [open.shape.id], paragraphs: [start.paragraph, end.paragraph] } : undefined;
}

/** Also for what is typed behind the text, and for its dates. */
function setLanguage(
  view: SlideTools,
  step: string,
  { shapes, paragraphs }: WholeTexts,
  { language, isChecked }: TextLanguage,
): void {
  const operations = shapes.map(
    shape =>
      ({
        type: 'text.language',
        slideIndex: view.current,
        shapeId: String(shape),
        lang: language,
        noProof: !isChecked,
        ...(paragraphs && { paragraphs }),
      }) as const,
  );
  void view.edit(operations, { name: step });
}
