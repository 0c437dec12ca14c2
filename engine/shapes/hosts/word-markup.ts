// Drawn objects of Word documents in the markup of worksheets, and back. What makes up their look is the same in both.
import { attribute } from '#core/lossless/attributes.ts';
import { named } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { escapeXml } from '#core/xml/entities.ts';
import { keepsProportions } from '#shapes/format/object-parts.ts';
import { diagramNames } from './host-markup.ts';
import type { WordLists } from './word-lists.ts';
import { drawingParagraphs, type WordSurroundings, wordParagraphs } from './word-text.ts';

/** The node with another prefix for its own names and all others behind the same one. */
function withPrefix(node: LosslessNode | undefined, prefix: string): string {
  // An empty string lets callers join optional parts or fall back with `||`.
  if (!node) return '';
  // Includes the colon: `wps:` for `wps:spPr`. Elements inside with that same prefix are renamed
  // as well, while those under `a:` stay. Text can't be hit, since a literal `<` is escaped in
  // markup.
  const own = node.name.slice(0, -localName(node).length);
  return serialize(node).replaceAll(new RegExp(`<(/?)${own}`, 'g'), `<$1${prefix}:`);
}

/** What a connector is attached to. */
const endsOf = (properties: LosslessNode | undefined) =>
  elements(properties)
    .filter(each => /^(?:st|end)Cxn$/.test(localName(each)))
    .map(serialize)
    .join('');

/** Photos aren't squeezed by whoever types one length. */
const locksOf = (object: LosslessNode, kind: string) =>
  keepsProportions(object) ? `<a:${kind[0]!.toLowerCase()}${kind.slice(1)}Locks noChangeAspect="1"/>` : '';

/**
 * The id is filled in afterwards: the first ` id="0"` stands before the name, and is replaced by
 * the id of a `cNvPr` directly below the object. Without one, 0 stays. `kind` names three elements
 * at once, so `Pic` gives `nvPicPr`, `cNvPicPr` and `a:picLocks`.
 */
const identity = (object: LosslessNode, kind: string, name: string, more = '') =>
  `<xdr:nv${kind}Pr><xdr:cNvPr id="0" name="${escapeXml(name)}"/><xdr:cNv${kind}Pr${more}>${locksOf(object, kind)}${endsOf(first(object, 'cNvCnPr'))}</xdr:cNv${kind}Pr></xdr:nv${kind}Pr>`.replace(
    ' id="0"',
    ` id="${attribute(first(object, 'cNvPr'), 'id') ?? 0}"`,
  );

/**
 * Shapes hold `cNvPr` directly, pictures one level deeper, hence the search. An empty name also
 * gives way to the usual one.
 */
const nameOf = (object: LosslessNode, usual: string) =>
  attribute(first(object, 'cNvPr') ?? walk(object, 'cNvPr')[0], 'name') || usual;

/** Nothing for what only documents can hold: charts, canvases. */
export function sheetMarkup(
  object: LosslessNode,
  name: string,
  around: WordSurroundings,
): string | undefined {
  const own = nameOf(object, name);
  switch (localName(object)) {
    case 'pic':
      return `<xdr:pic>${identity(object, 'Pic', own)}${['blipFill', 'spPr'].map(part => withPrefix(first(object, part), 'xdr')).join('')}</xdr:pic>`;
    case 'wsp': {
      const looks = ['spPr', 'style'].map(part => withPrefix(first(object, part), 'xdr')).join('');
      // Documents have one element for shapes and connectors; `cNvCnPr` tells them apart.
      // Connectors return here, before text is considered.
      if (first(object, 'cNvCnPr')) return `<xdr:cxnSp>${identity(object, 'CxnSp', own)}${looks}</xdr:cxnSp>`;
      const content = first(first(object, 'txbx'), 'txbxContent');
      const isBox = attribute(first(object, 'cNvSpPr'), 'txBox') === '1';
      const text = content ? drawingParagraphs(content, around) : '';
      const body = withPrefix(first(object, 'bodyPr'), 'a') || '<a:bodyPr/>';
      return `<xdr:sp>${identity(object, 'Sp', own, isBox ? ' txBox="1"' : '')}${looks}<xdr:txBody>${body}<a:lstStyle/>${text || '<a:p/>'}</xdr:txBody></xdr:sp>`;
    }
    case 'wgp':
    // Documents name the outermost group `wgp` and those within it `grpSp`; worksheets use one
    // name for both.
    case 'grpSp': {
      const members = elements(object)
        .filter(each => !/^(?:cNv\w*Pr|grpSpPr|extLst)$/.test(localName(each)))
        .map(each => sheetMarkup(each, name, around));
      // One member that can't be converted rejects the whole group, at whatever depth it lies,
      // instead of leaving a group with a gap.
      if (members.includes(undefined)) return undefined;
      return `<xdr:grpSp>${identity(object, 'GrpSp', own)}${withPrefix(first(object, 'grpSpPr'), 'xdr')}${members.join('')}</xdr:grpSp>`;
    }
    // A diagram comes as its bare `relIds`, which knows neither place nor size, so the frame
    // around it is made here with zeros for both.
    case 'relIds':
      return `<xdr:graphicFrame macro="">${identity(object, 'GraphicFrame', own)}<xdr:xfrm><a:off x="0" y="0"/><a:ext cx="0" cy="0"/></xdr:xfrm><a:graphic><a:graphicData uri="${wordContents.dgm}">${serialize(object)}</a:graphicData></a:graphic></xdr:graphicFrame>`;
    default:
      return undefined;
  }
}

/** The address that says what a drawing of a document holds. */
export const wordContents = {
  pic: 'http://schemas.openxmlformats.org/drawingml/2006/picture',
  wps: 'http://schemas.microsoft.com/office/word/2010/wordprocessingShape',
  wpg: 'http://schemas.microsoft.com/office/word/2010/wordprocessingGroup',
  dgm: 'http://schemas.openxmlformats.org/drawingml/2006/diagram',
} as const;

/**
 * `markup` is the bare object, and `needs` is the key in `wordContents` of the address that
 * belongs to it.
 */
export interface WordObject {
  readonly needs: keyof typeof wordContents;
  readonly markup: string;
}

/** How a shape frames its text: only the element itself has another name in documents, not what it holds. */
function textFrame(body: LosslessNode | undefined): string {
  // The children are in the drawing namespace on both sides, so renaming the element is enough.
  const frame = first(body, 'bodyPr');
  return frame ? serialize(named(frame, 'wps:bodyPr')) : '<wps:bodyPr/>';
}

/** `object` is in the markup of a worksheet; nothing for what a document can't hold. */
export function wordMarkup(object: LosslessNode, lists: WordLists): WordObject | undefined {
  // The first in document order, which for a group is its own, as its `nvGrpSpPr` precedes the
  // members. Within this function the name hides the imported `named` that `textFrame` uses.
  const named = walk(object, 'cNvPr')[0];
  const own = (prefix: string) =>
    `<${prefix}:cNvPr id="${attribute(named, 'id') ?? 0}" name="${escapeXml(attribute(named, 'name') ?? '')}"/>`;
  switch (localName(object)) {
    case 'pic':
      // The picture declares its namespace itself; the other kinds count on the surrounding
      // document for theirs.
      return {
        needs: 'pic',
        markup: `<pic:pic xmlns:pic="${wordContents.pic}"><pic:nvPicPr>${own('pic')}<pic:cNvPicPr>${locksOf(object, 'Pic')}</pic:cNvPicPr></pic:nvPicPr>${['blipFill', 'spPr'].map(part => withPrefix(first(object, part), 'pic')).join('')}</pic:pic>`,
      };
    case 'sp':
    case 'cxnSp': {
      const looks = ['spPr', 'style'].map(part => withPrefix(first(object, part), 'wps')).join('');
      const body = first(object, 'txBody');
      // An empty text body doesn't make a text box: a shape gets `txbx` only if it has letters or
      // is marked as a box.
      const hasText = body !== undefined && walk(body, 't').length > 0;
      const isBox = walk(object, 'cNvSpPr').some(each => attribute(each, 'txBox') === '1');
      const role =
        localName(object) === 'sp'
          ? `<wps:cNvSpPr${isBox ? ' txBox="1"' : ''}/>`
          : `<wps:cNvCnPr>${endsOf(walk(object, 'cNvCxnSpPr')[0])}</wps:cNvCnPr>`;
      const text =
        hasText || isBox
          ? `<wps:txbx><w:txbxContent>${wordParagraphs(body!, lists)}</w:txbxContent></wps:txbx>`
          : '';
      return {
        needs: 'wps',
        markup: `<wps:wsp>${own('wps')}${role}${looks}${text}${textFrame(body)}</wps:wsp>`,
      };
    }
    case 'grpSp': {
      // Members share `lists` and are visited in order, so their lists are numbered in the order
      // in which they stand. Deeper groups were already renamed to `grpSp` in their own call,
      // which is why the pattern below has to change only the outer pair of tags.
      const members = elements(object)
        .filter(each => !/^(?:nvGrpSpPr|grpSpPr|extLst)$/.test(localName(each)))
        .map(each => wordMarkup(each, lists));
      if (members.includes(undefined)) return undefined;
      // Groups within groups have a name of their own.
      const inner = members.map(each =>
        each!.markup.replace(/^<wpg:wgp>([\s\S]*)<\/wpg:wgp>$/, '<wpg:grpSp>$1</wpg:grpSp>'),
      );
      // Written as the outermost group; if this call was made for a member, the caller renames the
      // result.
      return {
        needs: 'wpg',
        markup: `<wpg:wgp>${own('wpg')}<wpg:cNvGrpSpPr/>${withPrefix(first(object, 'grpSpPr'), 'wpg')}${inner.join('')}</wpg:wgp>`,
      };
    }
    case 'graphicFrame': {
      // Frames with a table or chart have no such names and so give undefined, which in turn
      // rejects a group that contains them.
      const names = diagramNames(object);
      return names && { needs: 'dgm', markup: serialize(names) };
    }
    default:
      return undefined;
  }
}
