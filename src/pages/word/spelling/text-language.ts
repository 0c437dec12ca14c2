// What Word answers to Review ▸ Language.
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import { ordered } from '#docx/edit/document/positions.ts';
import type { LanguageSource } from '#pages/shared/spelling/language-commands.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';

export const languageSource = (view: WordEditor): LanguageSource => ({
  view,
  enabled: view.mayEdit,
  get now() {
    // Only the start of the selection counts, whichever way it was drawn.
    const { start } = ordered(view.selection);
    const { document } = view.session;
    const runs = paragraphModel(document, start.paragraph)?.runs ?? [];
    // The last run that begins at or before the start. With runs at 0, 5 and 9 and the caret at 5,
    // this is the run at 5.
    const run = runs.findLast(({ source }) => (source.offset ?? 0) <= start.offset);
    const language = run?.language ?? document.model.defaultLanguage;
    // The language is left out when neither the run nor the document names one. Without a run, the
    // text counts as checked.
    return { ...(language && { language }), isChecked: run?.noProof !== true };
  },
  change(_step, { language, isChecked }) {
    // A field that is undefined stays out of the operation, so one setting can change without the
    // other.
    view.apply({
      op: 'format_text',
      ...(language !== undefined && { language }),
      ...(isChecked !== undefined && { proofed: isChecked }),
    });
  },
});
