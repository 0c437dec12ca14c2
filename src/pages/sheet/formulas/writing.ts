// How a session of a workbook writes numbers, dates and formulas.
import { settings } from '#pages/shared/settings/settings.ts';
import { textLanguage } from '#types/tr.ts';

export function sessionWriting(): { readonly locale: string; readonly formulaLanguage: string } {
  const { region = navigator.language, formulaLanguage = textLanguage() } = settings.state();
  return { locale: region, formulaLanguage };
}
