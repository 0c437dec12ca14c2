// The word at the caret of a Word document, for the thesaurus.
import { ordered } from '#docx/edit/document/positions.ts';
import { wordAround } from '#docx/edit/format/format-text.ts';
import { replacePlace } from '#docx/edit/typing/replace-all.ts';
import type { WordAtCaret } from '#pages/shared/synonyms/synonyms-pane.tsx';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { tr } from '#types/tr.ts';

export function wordAtCaret(view: WordEditor): WordAtCaret {
  // Looked up afresh by both word and replace, so a replacement goes where the word is at that
  // moment, not where it was when it was shown.
  const found = () => {
    const { document } = view.session;
    const { start, end } = ordered(wordAround(document, view.selection));
    // A range across paragraphs or an empty one gives no word, and replace then does nothing.
    if (start.paragraph !== end.paragraph || start.offset === end.offset) return undefined;
    // If "cat" and two blanks span 4 to 9, the slice has five letters, and the trimmed length 3
    // puts the end at 7.
    const text = document.paragraph(start.paragraph)!.text.slice(start.offset, end.offset);
    // Blanks that were selected along stay.
    return { start, end: { ...end, offset: start.offset + text.trimEnd().length }, text: text.trimEnd() };
  };
  return {
    word: () => found()?.text,
    replace(text) {
      const place = found();
      if (place) view.editOnce(tr('Synonym'), replacePlace(place, text));
    },
    subscribe: changed => view.subscribe(changed),
  };
}
