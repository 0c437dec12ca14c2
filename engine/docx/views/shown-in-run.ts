// What a run says to those who take its text along.
import type { WordTextRun } from '#docx/model/run.ts';

/** The box of a form, and the chosen entry of its list, show without being text of the paragraph. */
export const shownInRun = ({ text, display, formCheckbox }: WordTextRun): string =>
  formCheckbox ? (formCheckbox.checked ? '☒' : '☐') : (display ?? text);
