// The way from one misspelt word to the next through the typed texts of the sheet in front.

import { region } from '#pages/shared/settings/settings.ts';
import { checkedWords, type WordInLanguage } from '#pages/shared/spelling/checked-words.ts';
import { isWrittenIn } from '#pages/shared/spelling/scripts.ts';
import type { SpellingWalk } from '#pages/shared/spelling/spelling-pane.tsx';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import type { FoundCell } from '#xlsx/edit/data/find/find-cells.ts';
import type { TextCell } from './text-cells.ts';

interface CellWord extends WordInLanguage {
  readonly cell: TextCell;
}

/** Cells name no language: their texts are read as the person writes. */
export function sheetSpelling(view: SheetEditor): SpellingWalk<CellWord> {
  const skipped = new Set<string>();
  let last: string | undefined;
  const placeOf = ({ word, cell }: CellWord) => `${cell.sheet} ${cell.row} ${cell.column} ${word}`;
  return {
    async next(first) {
      // Whoever goes on without a change means the words behind this one.
      if (last) skipped.add(last);
      last = undefined;
      const language = region();
      const cells = await view.client.run('textCells');
      const words = cells.flatMap(cell =>
        checkedWords(cell.text, language)
          .filter(({ word }) => isWrittenIn(word, language))
          .map(word => ({ ...word, language, cell })),
      );
      const found = await first(words.filter(word => !skipped.has(placeOf(word))));
      if (found) {
        last = placeOf(found);
        await view.client.run('showFound', found.cell);
      } else skipped.clear();
      return found;
    },
    async correct({ word, cell }, text) {
      last = undefined;
      await replaceInCell(view, cell, word, text);
    },
    showError: error => void view.host.showError(error),
  };
}

/** Puts another word in the place of one, wherever the cell's text has it. */
export async function replaceInCell(
  view: SheetEditor,
  cell: FoundCell,
  word: string,
  text: string,
): Promise<void> {
  const query = {
    text: word,
    matchCase: true,
    wholeWords: true,
    wholeCell: false,
    allSheets: false,
    shownOnly: false,
    byColumns: false,
  };
  await view.client.run('replace', query, text, [cell]);
}
