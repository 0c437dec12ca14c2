// What presentations answer to Review ▸ Language.
import type { LanguageSource } from '#pages/shared/spelling/language-commands.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import { changeCharacters, textLookOf } from '#pages/slides/typing/text-format.ts';

export function languageSource(view: SlidesView): LanguageSource {
  const look = textLookOf(view)?.characters;
  return {
    view,
    enabled: look !== undefined && !view.readOnly,
    now: { ...(look?.lang && { language: look.lang }), isChecked: look?.noProof !== true },
    change: (step, { language, isChecked }) =>
      changeCharacters(view, step, () => ({
        ...(language !== undefined && { lang: language }),
        ...(isChecked !== undefined && { noProof: !isChecked }),
      })),
  };
}
