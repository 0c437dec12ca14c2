// Tracked changes within equations.
import { remembered } from '#core/lists/remembered.ts';
import { attrIfAny, type XmlNode } from '#core/xml/node.ts';
import type { LeftOut, RevisionMark, WordTextRun } from '#docx/model/run.ts';
import { linearText } from '#math/input/linear-text.ts';

/**
 * Keys are the element names that WordprocessingML gives to tracked changes; values are the types
 * that the rest of the views compare against.
 */
const types = {
  ins: 'insertion',
  del: 'deletion',
  moveFrom: 'moveFrom',
  moveTo: 'moveTo',
} as const;

export const mathRevision = (type: keyof typeof types, made: Omit<RevisionMark, 'type'>): RevisionMark => ({
  type: types[type],
  ...made,
});

/**
 * An own key is asked for, so that a name such as `constructor`, which objects inherit, doesn't
 * pass for a change.
 */
const isRecord = (name: string): name is keyof typeof types => Object.hasOwn(types, name);

/** Who changed something in an equation: text that reads as nothing special is the rule. */
export const mathAuthors = remembered((node: XmlNode): readonly string[] =>
  node.children.flatMap(each => {
    const author = isRecord(each.name) ? attrIfAny(each, 'author') : undefined;
    return [...(author === undefined ? [] : [author]), ...mathAuthors(each)];
  }),
);

export const isChangedMath = (node: XmlNode): boolean => mathAuthors(node).length > 0;

/** What a view leaves out of an equation: all that one person took out of it is one. */
export function leftOutOfMath(
  { math, text, source: { offset } }: WordTextRun,
  isLeftOut: (revision: RevisionMark) => boolean,
): readonly LeftOut[] {
  const found = math ? changesIn(math.node).filter(({ change }) => isLeftOut(change)) : [];
  // Groups keep the order in which they first appear and are never empty. If A deleted b and c,
  // and B deleted d between them, this gives two entries: A's with the object `b, c`, then B's
  // with `d`. Id and date are those of a group's first change.
  return [...Map.groupBy(found, ({ change }) => `${change.type} ${change.author}`).values()].map(parts => ({
    change: parts[0]!.change,
    text,
    ...(offset !== undefined && { offset }),
    object: parts.map(({ node }) => linearText(node)).join(', '),
  }));
}

const changesIn = (node: XmlNode): readonly { readonly change: RevisionMark; readonly node: XmlNode }[] =>
  node.children.flatMap(each => {
    // The outermost change is taken whole: one nested in it gets no entry of its own, while
    // `mathAuthors` does go down into it.
    if (!isRecord(each.name)) return changesIn(each);
    const [id = '', author = '', date] = ['id', 'author', 'date'].map(name => attrIfAny(each, name));
    const made = { id, author: author || 'Unknown', ...(date && { date }) };
    return [{ change: mathRevision(each.name, made), node: each }];
  });
