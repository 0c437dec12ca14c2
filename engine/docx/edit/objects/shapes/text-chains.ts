// Text that runs on from one text box into the next: the first of a chain holds it, the others say which place they have.
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { first, walk, walkShared } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import {
  type Drawing,
  type DrawingPlace,
  drawingCommand,
  drawingsIn,
  findDrawing,
} from '#docx/edit/objects/find-drawing.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { together } from '#docx/edit/session/together.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { makeRoomForText } from './shape-text.ts';

/**
 * Boxes of one chain share `id`. `seq` is 0 for the box that holds the text and counts up from
 * there.
 */
interface Link {
  readonly id: string;
  readonly seq: number;
}

/** Where a shape's text box stands in its chain; nothing for a box by itself. */
function linkOf(shape: LosslessNode | undefined): Link | undefined {
  const later = first(shape, 'linkedTxbx');
  // A `txbx` without an id stands by itself. With one it is the head of a chain, which has no
  // `seq` of its own and so gets 0.
  const id = attribute(later ?? first(shape, 'txbx'), 'id');
  return id === undefined ? undefined : { id, seq: later ? Number(attribute(later, 'seq')) : 0 };
}

const linksIn = (tree: LosslessNode): readonly Link[] =>
  walkShared(tree, 'wsp').flatMap(shape => linkOf(shape) ?? []);

/**
 * Behind means the same chain and a higher place: for id 5 and seq 1, a box with id 5 and seq 2 is
 * behind, the box itself and boxes of other chains aren't.
 */
const isBehind =
  ({ id, seq }: Link) =>
  (other: Link | undefined) =>
    other?.id === id && other.seq > seq;

/** The text of the first box goes on in the second, which has to be empty; a shape gets room for it. */
export const linkTextBoxes =
  (from: DrawingPlace, to: DrawingPlace): WordCommand =>
  edit => {
    const { document } = edit;
    // Has to come before the target is looked up, since a shape without text gets its `txbx` here.
    // The lookup then goes through `edit.current` to see that change.
    makeRoomForText(to)(edit);
    const [source, target] = [from, to].map(
      place => findDrawing(edit.current(document.paragraph(place.paragraph)!.node), place)?.content,
    );
    const links = linksIn(document.tree);
    const own = linkOf(source);
    const isBox = (first(source, 'txbx') ?? first(source, 'linkedTxbx')) && first(target, 'txbx');
    // The source must be the last of its chain, or the chain would fork. The target must be
    // another box, with a text box of its own and in no chain, not even as its head.
    if (!isBox || source === target || linkOf(target) || (own && links.some(isBehind(own))))
      throw new UserFacingError(tr('Text can only go on in a text box that isn’t linked yet.'));
    const holds = (name: string) => walkShared(target!, name).length > 0;
    if (['t', 'drawing', 'pict', 'object', 'tbl'].some(holds))
      throw new UserFacingError(tr('The text box you are linking to must be empty'));
    // A source that is already linked passes its id on. Otherwise it is one more than the highest
    // in use: 8 after 3 and 7, and 1 where there are no links. Ids that are no numbers count as 0.
    const id = own?.id ?? String(Math.max(0, ...links.map(link => Number(link.id) || 0)) + 1);
    // Filled while the target is changed and read while the source is, so the target's command has
    // to stand first.
    let next: string | undefined;
    return together(
      drawingCommand(to, ({ content, vml }) => {
        const box = first(content, 'txbx')!;
        // The element keeps its prefix and changes its local name. Behind a box with seq 2 it gets
        // 3, behind a box by itself 1.
        const later = create(box.name.replace('txbx', 'linkedTxbx'), { id, seq: (own?.seq ?? 0) + 1 });
        content!.children[content!.children.indexOf(box)] = later;
        const text = first(first(vml, 'textbox'), 'txbxContent');
        if (text) text.children = [];
        next = attribute(vml, 'id');
      }),
      drawingCommand(from, ({ content, vml }) => {
        // Missing where the source is itself a later box, which has the id already.
        const head = first(content, 'txbx');
        if (head) setAttribute(head, 'id', id);
        const older = first(vml, 'textbox');
        if (older && next) setAttribute(older, 'style', `mso-next-textbox:#${next}`);
      }),
    )(edit);
  };

/** The text ends in this box; those behind it are empty, and stay linked with each other. */
export const breakTextLink =
  (place: DrawingPlace): WordCommand =>
  edit => {
    const { document } = edit;
    const own = linkOf(findDrawing(document.paragraph(place.paragraph)!.node, place)?.content);
    if (!own) return undefined;
    const links = linksIn(document.tree);
    const isLater = isBehind(own);
    const later = links.filter(isLater).length;
    // Taken before any box is changed, so it can't clash with an id in the document.
    const id = String(Math.max(0, ...links.map(link => Number(link.id) || 0)) + 1);
    for (const [index, { node }] of document.paragraphs.entries()) {
      // Paragraphs without a later box of this chain are passed over before `edit.paragraph` is
      // asked for them.
      if (!walkShared(node, 'wsp').some(shape => isLater(linkOf(shape)))) continue;
      // A single box behind the break needs no chain, so it gets no id.
      for (const drawing of drawingsIn(edit.paragraph(index)))
        leaveChain(edit, drawing, own, later > 1 ? id : '');
    }
    // A head loses its id and stands by itself again. A later box has no `txbx` and stays linked
    // to those before it.
    drawingCommand(place, ({ content, vml }) => {
      const head = first(content, 'txbx');
      if (head) removeAttribute(head, 'id');
      const older = first(vml, 'textbox');
      if (older) removeAttribute(older, 'style');
    })(edit);
    return undefined;
  };

/** The first box behind the break begins a chain of its own, if there are more. */
function leaveChain({ prefix }: WordEdit, { content, vml }: Drawing, own: Link, id: string): void {
  const link = linkOf(content);
  // Asked for every drawing, since the paragraph can also hold boxes before the break or of other
  // chains.
  if (!content || !link || !isBehind(own)(link)) return;
  const later = first(content, 'linkedTxbx')!;
  // Places count anew from the break: after a break at seq 1, the boxes with 2, 3 and 4 become 0,
  // 1 and 2.
  const seq = link.seq - own.seq - 1;
  if (seq > 0) {
    setAttribute(later, 'id', id);
    setAttribute(later, 'seq', String(seq));
    return;
  }
  const empty = () => create(`${prefix}:txbxContent`, {}, [create(`${prefix}:p`)]);
  // The first box behind the break turns from a linked one into one that holds text, so it needs
  // content of its own, with at least an empty paragraph.
  const box = create(later.name.replace('linkedTxbx', 'txbx'), id ? { id } : {}, [empty()]);
  content.children[content.children.indexOf(later)] = box;
  for (const text of vml ? walk(vml, 'txbxContent') : []) text.children = [create(`${prefix}:p`)];
}
