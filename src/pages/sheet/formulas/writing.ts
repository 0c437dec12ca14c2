// How a session of a workbook writes numbers, dates and formulas.
import { writing } from '#pages/shared/settings/writing.ts';

export function sessionWriting(): { readonly locale: string; readonly formulaLanguage?: string } {
  const { region = navigator.language, formulaLanguage } = writing.state();
  return { locale: region, ...(formulaLanguage && { formulaLanguage }) };
}
