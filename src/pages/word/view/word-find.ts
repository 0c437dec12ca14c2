// Find and replace in the open story.
import { caretAt, ordered } from '#docx/edit/document/positions.ts';
import { replaceAll, type TextMatch } from '#docx/edit/typing/replace-all.ts';
import { type FindQuery, findAll } from '#pages/shared/find-state.ts';
import { TextFind } from '#pages/shared/text-find.ts';
import { tr } from '#types/tr.ts';
import type { WordView } from './word-view.ts';

export class WordFind extends TextFind<WordView, TextMatch> {
  /** The matches in a paragraph. */
  matchesIn(paragraph: number): readonly TextMatch[] {
    return this.matches.filter(match => match.paragraph === paragraph);
  }

  protected content(): object {
    return this.view.session.document.paragraphs;
  }

  protected find(query: FindQuery): readonly TextMatch[] {
    const { length } = query.text;
    return this.view.session.document.paragraphs.flatMap(({ text }, paragraph) =>
      findAll(text, query).map(start => ({ paragraph, start, end: start + length })),
    );
  }

  protected isAhead({ paragraph, start }: TextMatch): boolean {
    const from = ordered(this.view.selection).start;
    return paragraph > from.paragraph || (paragraph === from.paragraph && start >= from.offset);
  }

  protected show({ paragraph, start, end }: TextMatch): void {
    this.view.select({ anchor: { paragraph, offset: start }, focus: { paragraph, offset: end } });
  }

  protected replaceOne(match: TextMatch, text: string): void {
    this.view.editOnce(tr('Replace'), replaceAll([match], text));
    this.view.select(caretAt(match.paragraph, match.start + text.length));
    this.search();
  }

  protected replaceEach(matches: readonly TextMatch[], text: string): void {
    this.view.editOnce(tr('Replace All'), replaceAll(matches, text));
  }

  protected override close(): void {
    super.close();
    this.view.pages.surface.repaint();
  }
}
