// How a session of a workbook writes numbers, dates and formulas.
import { writing } from '#pages/shared/settings/writing.ts';
import { textLanguage } from '#types/tr.ts';

export function sessionWriting(): { readonly locale: string; readonly formulaLanguage: string } {
  const { region = navigator.language, formulaLanguage = textLanguage() } = writing.state();
  return { locale: region, formulaLanguage };
}
