// Which comments belong together. Files tell of each one only what it answers.
import type { WordComment } from '#docx/model/notes.ts';

/** A comment followed by all answers to it and to these, in their order. */
export type WordDiscussion = readonly [WordComment, ...WordComment[]];

export function discussionsIn(comments: readonly WordComment[]): readonly WordDiscussion[] {
  const byId = new Map(comments.map(each => [each.id, each]));
  const found = new Map<WordComment, WordComment[]>();
  for (const comment of comments) {
    const first = firstOf(byId, comment);
    const answers = found.get(first) ?? [];
    if (comment !== first) answers.push(comment);
    found.set(first, answers);
  }
  return [...found].map(([first, answers]) => [first, ...answers]);
}

/** The comment that began the discussion. Answers in a ring have none, and each stands for itself. */
function firstOf(comments: ReadonlyMap<string, WordComment>, comment: WordComment): WordComment {
  const passed = new Set<WordComment>();
  let at = comment;
  for (;;) {
    passed.add(at);
    const parent = at.parentId === undefined ? undefined : comments.get(at.parentId);
    if (parent === undefined) return at;
    if (passed.has(parent)) return comment;
    at = parent;
  }
}
