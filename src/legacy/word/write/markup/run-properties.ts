// How letters look, in the markup of today.
import { escapeXml } from '#core/xml/entities.ts';
import type { Chp } from '#legacy/word/read/properties/character-properties.ts';
import type { Style } from '#legacy/word/read/styles.ts';
import { attributes, borderXml, listed, shadingXml, switched, valued } from './markup.ts';

/**
 * Turns character properties into the children of `w:rPr`, joined into one string in the order of
 * the array. The values for complex scripts fall back to the plain ones, so bold without `bCs`, or
 * a size of 24 without `szCs`, is written for both. `revisionAttrs` stands apart: it returns
 * attributes that begin with a space, to follow a tag's name directly. An empty author counts as
 * unknown there, and an empty date leaves the attribute out.
 */
const CHARACTER_STYLE = 2;

/** What stands within `w:rPr`; nothing when nothing is stated. */
export function rPr(chp: Chp, styles: readonly (Style | undefined)[]): string {
  const { ascii, hAnsi, eastAsia, cs, hint } = chp;
  // The index may be 0, hence the comparison with `undefined`. An index without a style, or with
  // one of another type, writes no `rStyle`.
  const style = chp.rStyle === undefined ? undefined : styles[chp.rStyle];
  // A hint alone is enough for `w:rFonts`. Of the fonts, just `hAnsi` borrows from `ascii`;
  // `eastAsia` and `cs` stay as stated.
  const hasFont = ascii ?? hAnsi ?? eastAsia ?? cs;
  return [
    style?.type === CHARACTER_STYLE ? valued('rStyle', style.id) : '',
    hasFont || hint ? `<w:rFonts${attributes({ hint, ascii, hAnsi: hAnsi ?? ascii, eastAsia, cs })}/>` : '',
    switched('b', chp.b),
    switched('bCs', chp.bCs ?? chp.b),
    switched('i', chp.i),
    switched('iCs', chp.iCs ?? chp.i),
    switched('caps', chp.caps),
    switched('smallCaps', chp.smallCaps),
    switched('strike', chp.strike),
    switched('dstrike', chp.dstrike),
    switched('outline', chp.outline),
    switched('shadow', chp.shadow),
    switched('emboss', chp.emboss),
    switched('imprint', chp.imprint),
    switched('noProof', chp.noProof),
    switched('vanish', chp.vanish),
    switched('webHidden', chp.webHidden),
    valued('color', chp.color),
    valued('spacing', chp.spacing),
    valued('w', chp.w),
    valued('kern', chp.kern),
    valued('position', chp.position),
    valued('sz', chp.sz),
    valued('szCs', chp.szCs ?? chp.sz),
    valued('highlight', chp.highlight),
    chp.u === undefined && chp.uColor === undefined
      ? ''
      : `<w:u${attributes({ val: chp.u, color: chp.uColor })}/>`,
    valued('effect', chp.effect),
    borderXml('bdr', chp.bdr),
    shadingXml(chp.shd),
    valued('vertAlign', chp.vertAlign),
    switched('rtl', chp.rtl),
    switched('cs', chp.complexScript),
    valued('em', chp.em),
    listed('lang', { val: chp.lang, eastAsia: chp.langEastAsia, bidi: chp.langBidi }),
    switched('specVanish', chp.specVanish),
  ].join('');
}

/** The id, author and date of a tracked change; whoever isn't known is "Unknown". */
export const revisionAttrs = (id: number, author: string | undefined, date: string | undefined): string =>
  ` w:id="${id}" w:author="${escapeXml(author || 'Unknown')}"${date ? ` w:date="${date}"` : ''}`;
