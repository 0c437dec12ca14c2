// Which texts of a page are links in its PDF, and where they can be clicked.
import { mapBox, transformAffine } from '#painting/scene/affine.ts';
import type { Box, PrintedLink, Scene, TextPrimitive } from '#types/scene.ts';

export interface PageLink {
  /** In points from the page's top left corner. */
  readonly box: Box;
  readonly uri?: string;
  /** A place within the document. */
  readonly anchor?: string;
  /** The texts that are linked, by their places among the scene's primitives; none for a linked area. */
  readonly texts?: readonly number[];
}

/** A link's target comes from the document, so only addresses that a browser or mail program opens are kept. */
export function isSafeLinkAddress(address: string): boolean {
  const plain = address.replace(/[\t\n\r]/g, '').replace(/^[\0- ]+/, '');
  const scheme = /^([a-z][a-z\d+.-]*):/i.exec(plain)?.[1]?.toLowerCase();
  return scheme === 'http' || scheme === 'https' || scheme === 'mailto';
}

/** Whether two texts are neighbors of one link: pieces of one line, turned and clipped alike. */
function sameLineLink(one: TextPrimitive, other: TextPrimitive): boolean {
  const same = (read: (item: TextPrimitive) => unknown) =>
    JSON.stringify(read(one)) === JSON.stringify(read(other));
  return (
    Math.abs(one.y - other.y) < 0.01 &&
    same(({ hyperlink }) => [hyperlink?.uri, hyperlink?.anchor]) &&
    same(({ source }) => [source?.part, source?.address, source?.objectId]) &&
    same(({ transform: t }) => t && [t.x, t.y, t.rotation, t.scaleX, t.scaleY]) &&
    same(({ clip }) => clip && [clip.x, clip.y, clip.width, clip.height])
  );
}

/** What a linked text takes on the page, upright also where the text is turned. */
function textBox(item: TextPrimitive): Box {
  const { size } = item.font;
  const width = item.hyperlinkWidth ?? item.layoutWidth ?? 0;
  return mapBox(transformAffine(item.transform), { x: item.x, y: item.y - size, width, height: 1.25 * size });
}

function around(one: Box, other: Box): Box {
  const x = Math.min(one.x, other.x);
  const y = Math.min(one.y, other.y);
  return {
    x,
    y,
    width: Math.max(one.x + one.width, other.x + other.width) - x,
    height: Math.max(one.y + one.height, other.y + other.height) - y,
  };
}

const leadsSomewhere = ({ uri, anchor }: PrintedLink): boolean =>
  uri ? isSafeLinkAddress(uri) : Boolean(anchor);

/** The links of one page. Unlinked text between two pieces keeps them apart. */
export function scenePdfLinks(scene: Pick<Scene, 'primitives'>): PageLink[] {
  const links: PageLink[] = [];
  let last: TextPrimitive | undefined;
  for (const [at, item] of scene.primitives.entries()) {
    if (item.kind === 'rect' && item.hyperlink && leadsSomewhere(item.hyperlink)) {
      links.push({ box: mapBox(transformAffine(item.transform), item), ...item.hyperlink });
      last = undefined;
    }
    if (item.kind !== 'text') continue;
    const { uri, anchor } = item.hyperlink ?? {};
    const isLink = leadsSomewhere({ ...(uri && { uri }), ...(anchor && { anchor }) });
    if (!isLink) {
      if (item.text.trim()) last = undefined;
      continue;
    }
    const box = textBox(item);
    const begun = last && sameLineLink(last, item) ? links.pop() : undefined;
    const texts = [...(begun?.texts ?? []), at];
    links.push(
      begun
        ? { ...begun, box: around(begun.box, box), texts }
        : { box, ...(uri ? { uri } : { anchor }), texts },
    );
    last = item;
  }
  return links.filter(({ box }) => box.width > 0 && box.height > 0);
}
