// What stays of a replaced range, and of the marks around it: comments, bookmarks, fields, objects, tracked deletions.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import { anyLocalName, hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { commentMark } from '#docx/edit/comments/comment-anchors.ts';
import { deletedContent } from '#docx/edit/text/deleted-content.ts';
import { isFloating } from '#docx/edit/text/floating-items.ts';
import { halfOf } from '#docx/edit/text/half-fields.ts';
import type { InlineItem, PlacedItem } from '#docx/edit/text/inline-items.ts';
import { revisionElement } from '#docx/edit/text/mark-revisions.ts';
import { wereOne } from '#docx/edit/text/parted-wrappers.ts';
import type { RevisionContext, TrackingStamp } from '#docx/edit/text/revision-context.ts';
import { type CutPieces, hasText, isBreak, isText, isUnseenField, type Piece } from './cut-pieces.ts';

export function withoutComments(cut: CutPieces, gone: ReadonlySet<string> | undefined): CutPieces {
  if (!gone || gone.size === 0) return cut;
  const stays = (piece: Piece) => isBreak(piece) || !gone.has(commentMark(piece.node)?.id ?? '');
  const { before, removed, rest } = cut;
  return { before: before.filter(stays), removed: removed.filter(stays), rest: rest.filter(stays) };
}

/** Comments of which all words are replaced end behind the new text. */
export function withCommentsOnNewText({ before, removed, rest }: CutPieces): CutPieces {
  const markOf = (piece: Piece) => (isBreak(piece) ? undefined : commentMark(piece.node));
  const begun = new Set(
    [...before.slice(before.findLastIndex(isText) + 1), ...removed]
      .map(markOf)
      .flatMap(mark => (mark?.kind === 'commentRangeStart' ? [mark.id] : [])),
  );
  const isEnd = (piece: Piece): piece is InlineItem => {
    const mark = markOf(piece);
    return mark !== undefined && mark.kind !== 'commentRangeStart' && begun.has(mark.id);
  };
  return {
    before,
    removed: removed.filter(piece => !isEnd(piece)),
    rest: [...removed.filter(isEnd), ...rest],
  };
}

/** Tracked, floating objects beside the deleted text are marked as well. */
export function withoutObjects(
  context: RevisionContext,
  { before, removed, rest }: CutPieces,
  track: TrackingStamp | undefined,
): CutPieces {
  const left = <Item extends Piece>(pieces: readonly Item[]): readonly Item[] =>
    pieces.flatMap(piece => {
      if (isBreak(piece) || !isFloating(piece)) return [piece];
      return track ? (deletedItem(context, piece, track) as readonly Item[]) : [];
    });
  return { before: left(before), removed: track ? removed : left(removed), rest: left(rest) };
}

/** An item as a tracked deletion leaves it: nothing of what the same reviewer had put in. */
export function deletedItem(
  context: RevisionContext,
  item: InlineItem,
  track: TrackingStamp,
): readonly InlineItem[] {
  const around = item.wrappers.filter(each => anyLocalName(each, ['ins', 'del', 'moveFrom', 'moveTo']));
  if (around.some(each => anyLocalName(each, ['del', 'moveFrom']))) return [item];
  if (around.some(each => attribute(each, 'author') === track.author)) return [];
  const wrappers = [...item.wrappers, revisionElement(context, 'del', track)];
  return [{ ...item, node: deletedContent(item.node, context.prefix), wrappers }];
}

/** Of a link or control that was cut by a paragraph's end, both pieces are one again where that end goes. */
export function joinedWrappers({ before, removed, rest }: CutPieces): CutPieces {
  const around = (piece: Piece | undefined) => (piece && !isBreak(piece) ? piece.wrappers : []);
  const behind = around(rest.find(isText));
  const halves = new Map(
    removed.some(isBreak)
      ? around(before.findLast(isText)).flatMap(one => {
          const other = behind.find(each => wereOne(one, each));
          return other && other !== one ? [[other, one] as const] : [];
        })
      : [],
  );
  if (halves.size === 0) return { before, removed, rest };
  const joined = <Item extends InlineItem>(item: Item): Item => ({
    ...item,
    wrappers: item.wrappers.map(each => halves.get(each) ?? each),
    ...(item.parts && { parts: item.parts.map(joined) }),
  });
  return { before, removed, rest: rest.map(joined) };
}

/** A bookmark goes with its text where the end of its paragraph goes, too: it would mean the next one from then on. */
export function withoutBookmarks({ before, removed, rest }: CutPieces, lo: number, hi: number): CutPieces {
  if (!removed.some(isBreak)) return { before, removed, rest };
  const idsOf = (pieces: readonly Piece[], name: string, at?: number) =>
    new Set(
      pieces.flatMap(piece => {
        const isMeant = !isBreak(piece) && hasLocalName(piece.node, name);
        return isMeant && (at === undefined || (piece as PlacedItem).start === at)
          ? [attribute(piece.node, 'id')]
          : [];
      }),
    );
  const starts = idsOf(removed, 'bookmarkStart').union(idsOf(before, 'bookmarkStart', lo));
  const ends = idsOf(removed, 'bookmarkEnd').union(idsOf(rest, 'bookmarkEnd', hi));
  // Of two paragraphs that run together, an empty one is gone with all that it was called.
  const empty = [before, rest].filter(pieces => !hasText(pieces));
  const own = empty.length === 1 ? idsOf(empty[0]!, 'bookmarkStart') : new Set();
  const gone = starts.intersection(ends).union(own.intersection(idsOf(empty[0] ?? [], 'bookmarkEnd')));
  const stays = (piece: Piece) =>
    isBreak(piece) ||
    !/bookmark(?:Start|End)$/.test(piece.node.name) ||
    !gone.has(attribute(piece.node, 'id'));
  return { before: before.filter(stays), removed: removed.filter(stays), rest: rest.filter(stays) };
}

/** Range marks survive the text around them, unless both of a pair go. */
export function keptMarkers(removed: readonly Piece[]): InlineItem[] {
  const markers = removed.filter(
    (piece): piece is InlineItem => !isBreak(piece) && piece.marker === true && !isUnseenField(piece),
  );
  const isWhole = removed.some(isBreak);
  const ids = (name: string) =>
    new Set(markers.filter(({ node }) => hasLocalName(node, name)).map(({ node }) => attribute(node, 'id')));
  const [starts, ends] = [ids('bookmarkStart'), ids('bookmarkEnd')];
  return markers.filter(item => {
    if (/bookmark(?:Start|End)$/.test(item.node.name)) {
      const id = attribute(item.node, 'id');
      return !(starts.has(id) && ends.has(id));
    }
    // A floating object goes with its paragraph.
    return !(isWhole && isFloating(item));
  });
}

/** A field around text of its own goes with all that it showed; `before` is none of it where other text comes in. */
export function withoutEmptyFields(
  before: readonly Piece[],
  left: readonly Piece[],
  rest: readonly InlineItem[],
): {
  readonly before: readonly Piece[];
  readonly left: readonly Piece[];
  readonly rest: readonly InlineItem[];
} {
  let open: Piece[] = [];
  const gone = new Set<Piece>();
  const emptied = new Set([...before.slice(before.findLastIndex(isText) + 1), ...left]);
  for (const piece of [...emptied, ...rest]) {
    if (isText(piece)) {
      if (!emptied.has(piece)) break;
      open = [];
      continue;
    }
    const half = halfOf(piece as InlineItem);
    const begin = half === 'end' ? open.pop() : undefined;
    if (begin) gone.add(begin).add(piece);
    else if (half === 'begin' && emptied.has(piece)) open.push(piece);
  }
  const stays = (piece: Piece) => !gone.has(piece);
  return { before: before.filter(stays), left: left.filter(stays), rest: rest.filter(stays) };
}

/** What a tracked deletion leaves: nothing of what the same reviewer had inserted. `beside` may be deleted already. */
export function deletedPieces(
  context: RevisionContext,
  removed: readonly Piece[],
  track: TrackingStamp,
  beside: readonly (Piece | undefined)[],
): readonly Piece[] {
  // A floating object goes with its paragraph.
  const isWhole = removed.some(isBreak);
  let deletion = beside.map(piece => ownChange(piece, 'del', track)).find(each => each !== undefined);
  return removed.flatMap((piece): readonly Piece[] => {
    if (isBreak(piece)) {
      deletion = undefined;
      const look = first(first(piece.paragraph, 'pPr'), 'rPr');
      const records = look ? elements(look) : [];
      if (records.some(each => anyLocalName(each, ['del', 'moveFrom']))) return [piece];
      const mark = records.find(each => anyLocalName(each, ['ins', 'moveTo']));
      return mark && attribute(mark, 'author') === track.author ? [] : [{ ...piece, revision: 'del' }];
    }
    const around = piece.wrappers.filter(each => /:?(?:ins|del|moveFrom|moveTo)$/.test(each.name));
    if (around.some(each => /(?:del|moveFrom)$/.test(each.name))) return [piece];
    const isObject = isFloating(piece);
    if (isObject && !isWhole) return [piece];
    // What a colleague put in stays theirs, also in text that this reviewer has moved.
    if (attribute(around.at(-1), 'author') === track.author)
      return piece.marker && (!piece.atomic || halfOf(piece)) ? [piece] : [];
    if (piece.marker && !isUnseenField(piece) && !isObject) return [piece];
    // Letters deleted one after the other are one change.
    const change = (deletion ??= revisionElement(context, 'del', track));
    return (piece.parts ?? [piece]).map(part => ({
      ...part,
      node: deletedContent(part.node, context.prefix),
      wrappers: [...part.wrappers, change],
    }));
  });
}

/** The tracked insertion that holds all text of the pieces. */
export function insertionAround(pieces: readonly Piece[]): LosslessNode | undefined {
  const texts = pieces.flatMap(piece => (isBreak(piece) || piece.text === '' ? [] : [piece]));
  return texts[0]?.wrappers.find(
    each => anyLocalName(each, ['ins', 'moveTo']) && texts.every(({ wrappers }) => wrappers.includes(each)),
  );
}

/** The reviewer's own change of this kind that a piece stands in. */
export function ownChange(
  piece: Piece | undefined,
  name: 'ins' | 'del',
  track: TrackingStamp,
): LosslessNode | undefined {
  const inner = piece && !isBreak(piece) ? piece.wrappers.at(-1) : undefined;
  return inner && hasLocalName(inner, name) && attribute(inner, 'author') === track.author
    ? inner
    : undefined;
}
