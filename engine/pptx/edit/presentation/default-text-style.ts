// The style of text that stands outside placeholders, for decks that have none.
import { escapeXml } from '#core/xml/entities.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { isLanguageTag } from './language.ts';
import { withRootChild } from './root-children.ts';

/**
 * Gives the deck a default text style in a language when neither it nor a master says how such text looks. What is
 * there keeps its look: the style says what programs take for granted.
 */
export function ensurePresentationDefaultTextStyle(builder: PptxBuilder, lang: string): void {
  const presentation = builder.getPresentationXml();
  if (!isLanguageTag(lang) || /<(?:\w+:)?defaultTextStyle[\s/>]/.test(presentation)) return;
  const masters = builder.getSlideMasterCatalog().map(master => builder.getPartXml(master.partPath) ?? '');
  if (masters.some(master => /<(?:\w+:)?otherStyle[\s/>]/.test(master))) return;
  builder.setPresentationXml(withRootChild(presentation, 'defaultTextStyle', defaultTextStyle(lang)));
}

function defaultTextStyle(lang: string): string {
  const levels = Array.from({ length: 9 }, (_, level) => {
    const name = `a:lvl${level + 1}pPr`;
    return `<${name} marL="${level * 457_200}" algn="l" defTabSz="914400" rtl="0" eaLnBrk="1" latinLnBrk="0" hangingPunct="1"><a:defRPr sz="1800" kern="1200"><a:solidFill><a:schemeClr val="tx1"/></a:solidFill><a:latin typeface="+mn-lt"/><a:ea typeface="+mn-ea"/><a:cs typeface="+mn-cs"/></a:defRPr></${name}>`;
  });
  return `<p:defaultTextStyle><a:defPPr><a:defRPr lang="${escapeXml(lang)}"/></a:defPPr>${levels.join('')}</p:defaultTextStyle>`;
}
