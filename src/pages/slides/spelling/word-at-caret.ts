// The word at the caret in the text of a slide, for the thesaurus.
import type { WordAtCaret } from '#pages/shared/synonyms/synonyms-pane.tsx';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import { replaceSelected } from '#pages/slides/typing/all-texts.ts';
import { wordAt } from '#pages/slides/typing/moves.ts';
import { isCaret, ordered } from '#pages/slides/typing/text-range.ts';
import { tr } from '#types/tr.ts';

/**
 * Both the lookup and the replacement go through `found`, which reads the open text anew at each
 * call, so no place is kept that later typing could shift.
 */
export function wordAtCaret(view: SlideRooms): WordAtCaret {
  const found = () => {
    const { open } = view.typing;
    if (!open) return undefined;
    const { lines, range, shape, cell } = open;
    // A caret stands for the word around it, while a selection is taken as it is and may hold
    // several words.
    const { start, end } = ordered(isCaret(range) ? wordAt(lines, range.focus) : range);
    if (start.paragraph !== end.paragraph) return undefined;
    const text = lines[start.paragraph]!.text.slice(start.offset, end.offset).trimEnd();
    // Without a single letter, as in '42' or a blank, there is nothing to look up.
    if (!/\p{L}/u.test(text)) return undefined;
    // The end follows the trimmed text: 'big ' selected from offset 4 gives 4 to 7, so the blank
    // behind it survives a replacement.
    const wordRange = { anchor: start, focus: { ...start, offset: start.offset + text.length } };
    return { text, match: { slide: view.current, shape: shape.id, cell, range: wordRange } };
  };
  return {
    word: () => found()?.text,
    replace(text) {
      const place = found();
      if (place) replaceSelected(view, tr('Synonym'), place.match, text);
    },
    subscribe: changed => view.subscribe(changed),
  };
}
