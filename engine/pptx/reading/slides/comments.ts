// Reads the comments of slides: threads with replies and tasks, and those of the older kind.
import { attr, child, children, descendants, numberAttr, textContent, type XmlNode } from '#core/xml/node.ts';
import type {
  CommentAuthor,
  SlideComment,
  SlideCommentReply,
  SlideCommentTaskEvent,
} from '#pptx/deck-model/comments.ts';
import type { DeckPackage } from '#pptx/reading/package/deck-package.ts';
import { emuPerPoint } from '#types/units.ts';

/**
 * Keyed by author id, for authors of both kinds of comment lists.
 */
type Authors = ReadonlyMap<string, CommentAuthor>;

/** The comments of all slides of one package; its authors are read once. */
export class CommentReader {
  /**
   * The unit in which positions are given out; points unless the caller says otherwise.
   */
  readonly #emuPerUnit: number;
  readonly #package: DeckPackage;
  /**
   * Undefined until a comment first asks for an author.
   */
  #authors: Authors | undefined;

  constructor(source: DeckPackage, emuPerUnit = emuPerPoint) {
    this.#emuPerUnit = emuPerUnit;
    this.#package = source;
  }

  /** The comments on a slide in their order; nothing when it has none. */
  comments(slidePath: string): SlideComment[] | undefined {
    // A slide may link to several comment lists; their comments are joined in the order of the
    // links.
    const links = this.#package.links(slidePath).filter(link => link.kind === 'comments' && !link.external);
    const comments = links.flatMap(link => {
      const list = children(this.#package.treeOnce(link.target), 'cm');
      // One comment with a direct `text` child makes the whole list count as the older kind. The
      // distinction matters because only newer comments hold their replies inside themselves.
      const isOlder = list.some(node => child(node, 'text'));
      return isOlder ? this.#olderThreads(list) : list.map(node => this.#read(node));
    });
    return comments.length > 0 ? comments : undefined;
  }

  /**
   * Reads a comment of either kind. For an older one the fields spread after `#reply` replace its
   * id, time and text, which that kind keeps elsewhere. Its replies stay empty here and are filled
   * in by `#olderThreads`.
   */
  #read(node: XmlNode): SlideComment {
    const legacyText = child(node, 'text');
    const place = child(node, 'pos');
    // The older kind counts in eighths of a point.
    const emuPerStep = legacyText ? emuPerPoint / 8 : 1;
    // With points as the unit, an older position of 80 gives 80 / 8 = 10, and a newer one of
    // 127000 EMU also gives 10.
    const at = (name: string) => (numberAttr(place, name, 0) * emuPerStep) / this.#emuPerUnit;
    const title = attr(node, 'title');
    const task = this.#task(node);
    return {
      ...this.#reply(node),
      ...(legacyText && {
        id: olderKey(node),
        created: olderTime(node),
        text: textContent(legacyText),
        legacy: true as const,
      }),
      resolved: attr(node, 'status') === 'resolved',
      ...(title && { title }),
      ...(place && { left: at('x'), top: at('y') }),
      ...shapeOf(node),
      replies: children(child(node, 'replyLst'), 'reply').map(reply => this.#reply(reply)),
      ...(task && { task }),
    };
  }

  /** Answers of the older kind stand among the comments, and name what they answer by author and number. */
  #olderThreads(nodes: readonly XmlNode[]): SlideComment[] {
    const byKey = new Map(nodes.map(node => [olderKey(node), node]));
    // Climbs from answer to parent until a node comes up again. That happens at a comment without
    // a known parent, which stays where it is, and also when answers refer to each other in a
    // circle, so the loop always ends.
    const firstOf = (node: XmlNode): XmlNode => {
      const passed = new Set<XmlNode>();
      let at = node;
      while (!passed.has(at)) {
        passed.add(at);
        const parent = descendants(at, 'parentCm')[0];
        at = (parent && byKey.get(olderKey(parent))) ?? at;
      }
      return at;
    };
    // Keeps insertion order, so threads follow the place where any of their comments first appears
    // in the list.
    const threads = new Map<XmlNode, SlideComment[]>();
    for (const node of nodes) {
      const first = firstOf(node);
      const answers = threads.get(first) ?? [];
      if (node !== first) answers.push(this.#read(node));
      // Set for first comments too, so that one without answers still becomes a thread.
      threads.set(first, answers);
    }
    // Answers to answers are flattened to one level under the first comment, ordered by their
    // times compared as text; those without a time come first. Only the fields of a reply are
    // kept, so position and state of an answer are dropped.
    return [...threads].map(([first, answers]) => ({
      ...this.#read(first),
      replies: answers
        .toSorted((one, other) => ((one.created ?? '') < (other.created ?? '') ? -1 : 1))
        .map(({ id, author, created, text }) => ({
          id,
          ...(author && { author }),
          ...(created && { created }),
          text,
        })),
    }));
  }

  /**
   * Serves comments and replies alike. The runs of a paragraph are joined without a gap, and
   * paragraphs by newlines. An unknown author is left out.
   */
  #reply(node: XmlNode): SlideCommentReply {
    const author = this.#author(attr(node, 'authorId'));
    const created = attr(node, 'created');
    return {
      id: attr(node, 'id'),
      ...(author && { author }),
      ...(created && { created }),
      text: children(child(node, 'txBody'), 'p')
        .map(paragraph => descendants(paragraph, 't').map(textContent).join(''))
        .join('\n'),
    };
  }

  /**
   * A comment is a task only if `assignedTo` is filled. An assignee missing from the author lists
   * still leaves the task with its history.
   */
  #task(node: XmlNode): SlideComment['task'] {
    const assignedTo = attr(node, 'assignedTo');
    if (assignedTo === '') return undefined;
    const assignee = this.#author(assignedTo);
    return {
      ...(assignee && { assignee }),
      history: descendants(node, 'event').flatMap(event => this.#event(event)),
    };
  }

  /**
   * Events that neither assign nor report progress are skipped. If one does both, it counts as an
   * assignment.
   */
  #event(event: XmlNode): SlideCommentTaskEvent[] {
    const assigned = child(event, 'asgn');
    const progress = child(event, 'pcntCmplt');
    if (assigned === undefined && progress === undefined) return [];
    const author = this.#author(attr(child(event, 'atrbtn'), 'authorId'));
    const assignee = assigned && this.#author(attr(assigned, 'authorId'));
    // Percentages are in thousandths, so 100000 is fully done. Anything less, such as 50000 or a
    // missing value, is reported as `reopened`.
    const done = numberAttr(progress, 'val', 0) >= 100_000;
    return [
      {
        kind: assigned ? 'assigned' : done ? 'completed' : 'reopened',
        time: attr(event, 'time'),
        ...(author && { author }),
        ...(assignee && { assignee }),
      },
    ];
  }

  /** What others may see of an author: no accounts, only name and initials. */
  #author(id: string): CommentAuthor | undefined {
    // An empty map is kept as well, so a package without authors is not searched again.
    this.#authors ??= this.#readAuthors();
    return this.#authors.get(id);
  }

  #readAuthors(): Authors {
    const { mainPath } = this.#package;
    // Newer and older authors live in separate parts, and either may be missing. If both use the
    // same id, the older list wins because it is read last.
    const lists = ['authors', 'commentAuthors'].map(kind => this.#package.related(mainPath, kind));
    const nodes = lists.flatMap(path => {
      const list = path === undefined ? undefined : this.#package.treeOnce(path);
      return [...children(list, 'author'), ...children(list, 'cmAuthor')];
    });
    return new Map(
      nodes.map(node => [attr(node, 'id'), { name: attr(node, 'name'), initials: attr(node, 'initials') }]),
    );
  }
}

/**
 * A marker for a shape is preferred to one for a picture. With no marker, or one without a number,
 * the comment gets no `shapeId`.
 */
function shapeOf(node: XmlNode): Pick<SlideComment, 'shapeId'> {
  const marker = descendants(node, 'spMk')[0] ?? descendants(node, 'picMk')[0];
  const shapeId = numberAttr(marker, 'id');
  return shapeId === undefined ? {} : { shapeId };
}

/** Numbers count for each author anew. */
const olderKey = (node: XmlNode): string => `${attr(node, 'authorId')}:${attr(node, 'idx')}`;

/** Times of the older kind are local; beside them stands how many minutes they lie behind UTC. */
function olderTime(node: XmlNode): string {
  const local = attr(node, 'dt');
  const minutes = numberAttr(descendants(node, 'threadingInfo')[0], 'timeZoneBias', 0);
  // The local time is parsed as if it were UTC and the bias is then added: 10:00 with a bias of
  // 300 becomes 15:00.
  const time = Date.parse(`${local.replace(/Z$/, '')}Z`);
  // A time that cannot be parsed is passed on as written. Otherwise the cut at 23 characters keeps
  // the milliseconds and drops the closing `Z`.
  return Number.isNaN(time) ? local : new Date(time + minutes * 60_000).toISOString().slice(0, 23);
}
