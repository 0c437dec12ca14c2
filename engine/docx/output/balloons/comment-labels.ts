// How paper names comments: by who wrote them, counted through the document. An answer also names what it answers.
import type { WordComment } from '#docx/model/notes.ts';

/** By the comments' ids, such as "Commented [AB1]:" and "Commented [AB1R2]:". */
export function commentLabels(comments: readonly WordComment[]): ReadonlyMap<string, string> {
  const numbers = new Map(comments.map(({ id }, at) => [id, at + 1]));
  const byId = new Map(comments.map(each => [each.id, each]));
  return new Map(
    comments.map(comment => {
      const parent = comment.parentId === undefined ? undefined : byId.get(comment.parentId);
      const { id, initials = '' } = parent ?? comment;
      const answer = parent ? `R${numbers.get(comment.id)}` : '';
      return [comment.id, `Commented [${initials}${numbers.get(id)}${answer}]:`];
    }),
  );
}
