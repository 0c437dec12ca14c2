// How paper names comments: by who wrote them, counted through the document. An answer also names what it answers.
import type { WordComment } from '#docx/model/notes.ts';

/** By the comments' ids, such as "Commented [AB1]:", and "Commented [CD2R1]:" for the second one, which answers the first. */
export function commentLabels(comments: readonly WordComment[]): ReadonlyMap<string, string> {
  const numbers = new Map(comments.map(({ id }, at) => [id, at + 1]));
  return new Map(
    comments.map(({ id, initials = '', parentId }) => {
      const answered = parentId === undefined ? undefined : numbers.get(parentId);
      const answer = answered === undefined ? '' : `R${answered}`;
      return [id, `Commented [${initials}${numbers.get(id)}${answer}]:`];
    }),
  );
}
