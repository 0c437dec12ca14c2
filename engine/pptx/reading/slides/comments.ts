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

type Authors = ReadonlyMap<string, CommentAuthor>;

/** The comments of all slides of one package; its authors are read once. */
export class CommentReader {
  readonly #package: DeckPackage;
  readonly #emuPerUnit: number;
  #authors: Authors | undefined;

  constructor(source: DeckPackage, emuPerUnit: number) {
    this.#package = source;
    this.#emuPerUnit = emuPerUnit;
  }

  /** The comments on a slide in their order; nothing when it has none. */
  comments(slidePath: string): SlideComment[] | undefined {
    const links = this.#package.links(slidePath).filter(link => link.kind === 'comments' && !link.external);
    const comments = links.flatMap(link => {
      const list = this.#package.treeOnce(link.target);
      return children(list, 'cm').map(node => this.#read(node));
    });
    return comments.length > 0 ? comments : undefined;
  }

  #read(node: XmlNode): SlideComment {
    const legacyText = child(node, 'text');
    const place = child(node, 'pos');
    // The older kind counts in eighths of a point.
    const emuPerStep = legacyText ? emuPerPoint / 8 : 1;
    const at = (name: string) => (numberAttr(place, name, 0) * emuPerStep) / this.#emuPerUnit;
    const title = attr(node, 'title');
    const task = this.#task(node);
    return {
      ...this.#reply(node),
      ...(legacyText && {
        id: attr(node, 'idx'),
        created: attr(node, 'dt'),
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

  #task(node: XmlNode): SlideComment['task'] {
    const assignedTo = attr(node, 'assignedTo');
    if (assignedTo === '') return undefined;
    const assignee = this.#author(assignedTo);
    return {
      ...(assignee && { assignee }),
      history: descendants(node, 'event').flatMap(event => this.#event(event)),
    };
  }

  #event(event: XmlNode): SlideCommentTaskEvent[] {
    const assigned = child(event, 'asgn');
    const progress = child(event, 'pcntCmplt');
    if (assigned === undefined && progress === undefined) return [];
    const author = this.#author(attr(child(event, 'atrbtn'), 'authorId'));
    const assignee = assigned && this.#author(attr(assigned, 'authorId'));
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
    this.#authors ??= this.#readAuthors();
    return this.#authors.get(id);
  }

  #readAuthors(): Authors {
    const { mainPath } = this.#package;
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

function shapeOf(node: XmlNode): Pick<SlideComment, 'shapeId'> {
  const marker = descendants(node, 'spMk')[0] ?? descendants(node, 'picMk')[0];
  const shapeId = numberAttr(marker, 'id');
  return shapeId === undefined ? {} : { shapeId };
}
