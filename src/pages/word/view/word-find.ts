// Find and replace in the whole document: its text, then headers and footers, notes, and text boxes.
import type { LosslessNode } from '#core/lossless/node.ts';
import { storiesOf } from '#docx/edit/document/all-stories.ts';
import { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { caretAt, ordered } from '#docx/edit/document/positions.ts';
import { type StoryName, sameStory } from '#docx/edit/document/story-name.ts';
import type { StoryParagraph } from '#docx/edit/document/story-paragraphs.ts';
import { storedTree } from '#docx/edit/tree/stored-trees.ts';
import { isReplaceable, replaceAll, type TextMatch } from '#docx/edit/typing/replace-all.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { SourceRef } from '#docx/model/source-ref.ts';
import { type FindQuery, findAll } from '#pages/shared/find/find-state.ts';
import { TextFind } from '#pages/shared/find/text-find.ts';
import { tr } from '#types/tr.ts';
import type { WordView } from './word-view.ts';

interface WordMatch extends TextMatch {
  /** The paragraph's address. */
  readonly id: string;
  readonly node: LosslessNode;
  readonly story: StoryName;
}

/**
 * Paragraph numbers mean something only within one story, so each match carries its story. `find`
 * lists matches story by story, `isAhead` orders them by that same list, and `show` and
 * `replaceOne` open the story before they use a number in it.
 */
export class WordFind extends TextFind<WordView, WordMatch> {
  #stories: readonly StoryName[] = [];

  /** The matches in a paragraph, as pages name it. */
  matchesIn({ part, address }: SourceRef): readonly TextMatch[] {
    return this.matches.filter(({ id, story }) => id === address && story.part === part);
  }

  protected content(): object {
    return this.view.session.document.model;
  }

  protected find(query: FindQuery): readonly WordMatch[] {
    if (query.text === '') return [];
    const { length } = query.text;
    const { document } = this.view.session;
    this.#stories = storiesOf(document.model);
    return this.#stories.flatMap(story => {
      // The open story has its paragraphs at hand in the session's document; those of the others
      // come from the lists kept by `paragraphsOf`.
      const isOpen = sameStory(story, document.story);
      const paragraphs = isOpen ? document.paragraphs : paragraphsOf(document.model, story);
      return paragraphs.flatMap(({ id, node, text }, paragraph) =>
        findAll(text, query).map(start => ({ id, node, story, paragraph, start, end: start + length })),
      );
    });
  }

  protected isAhead({ story, paragraph, start }: WordMatch): boolean {
    const { selection, session } = this.view;
    const placeOf = (sought: StoryName) => this.#stories.findIndex(each => sameStory(each, sought));
    const stories = placeOf(story) - placeOf(session.document.story);
    const from = ordered(selection).start;
    if (stories !== 0) return stories > 0;
    // A match that begins right where the selection begins is still ahead: with 4 to 7 selected,
    // one at 4 counts and one at 3 doesn't.
    return paragraph > from.paragraph || (paragraph === from.paragraph && start >= from.offset);
  }

  protected show({ story, paragraph, start, end }: WordMatch): void {
    this.view.session.openStory(story);
    this.view.select({ anchor: { paragraph, offset: start }, focus: { paragraph, offset: end } });
  }

  protected replaceOne(match: WordMatch, text: string): void {
    this.view.session.openStory(match.story);
    this.view.editOnce(tr('Replace'), replaceAll([match], text));
    // The caret goes behind the new text: a match at 4 replaced by five letters leaves it at 9.
    // The search comes after that, since offsets of later matches in the paragraph may have moved.
    this.view.select(caretAt(match.paragraph, match.start + text.length));
    this.search();
  }

  protected replaceEach(matches: readonly WordMatch[], text: string): number {
    const replaceable = matches.filter(match => isReplaceable(match.node, match));
    // One command for each story, all handed over in a single call. The count is that of the
    // replaceable matches, or 0 where the edit couldn't be run.
    const edits = [...Map.groupBy(replaceable, ({ story }) => story)].map(([story, found]) => ({
      story,
      command: replaceAll(found, text),
    }));
    return this.view.editStories(tr('Replace All'), edits) ? replaceable.length : 0;
  }

  protected override close(): void {
    super.close();
    this.view.pages.surface.repaint();
  }
}

/**
 * Held weakly by the tree of a part, so that lists go when nothing else holds their tree. One part
 * may have several stories, hence the inner map by address.
 */
const known = new WeakMap<LosslessNode, Map<string, readonly StoryParagraph[]>>();

/** The paragraphs of a story; the same list until its part changes. */
function paragraphsOf(model: WordDocumentModel, story: StoryName): readonly StoryParagraph[] {
  const tree = storedTree(model.package, story.part);
  const stories = known.get(tree) ?? new Map<string, readonly StoryParagraph[]>();
  known.set(tree, stories);
  const paragraphs = stories.get(story.address) ?? new WordEditingDocument(model, story).paragraphs;
  stories.set(story.address, paragraphs);
  return paragraphs;
}
