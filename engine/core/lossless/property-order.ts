// The order in which the schema wants the children of Word's property elements.

const words = (text: string): readonly string[] => text.trim().split(/\s+/);

/**
 * The four table and cell elements that share this list each use only some of its names; the names
 * they do use keep their relative order. `start` and `left`, like `end` and `right`, are two
 * spellings that stand side by side.
 */
const sides = words('top start left bottom end right insideH insideV tl2br tr2bl between bar');

/**
 * Keys are local names without a prefix, in exact spelling. The place of a name in its list is
 * what counts, so a name stands once in a list but may stand elsewhere in another: `jc` is at 7 in
 * `tblPr` and at 1 in `tblPrEx`. `words` splits at line breaks and indents too, so a list may wrap
 * between any two names.
 */
const orders: Readonly<Record<string, readonly string[]>> = {
  pPr: words(`pStyle keepNext keepLines pageBreakBefore framePr widowControl numPr suppressLineNumbers pBdr shd tabs
    suppressAutoHyphens kinsoku wordWrap overflowPunct topLinePunct autoSpaceDE autoSpaceDN bidi adjustRightInd
    snapToGrid spacing ind contextualSpacing mirrorIndents suppressOverlap jc textDirection textAlignment
    textboxTightWrap outlineLvl divId cnfStyle rPr sectPr pPrChange`),
  rPr: words(`ins del moveFrom moveTo rStyle rFonts b bCs i iCs caps smallCaps strike dstrike outline shadow emboss
    imprint noProof snapToGrid vanish webHidden color spacing w kern position sz szCs highlight u effect bdr shd
    fitText vertAlign rtl cs em lang eastAsianLayout specVanish oMath rPrChange`),
  sectPr:
    words(`headerReference footerReference footnotePr endnotePr type pgSz pgMar paperSrc pgBorders lnNumType
    pgNumType cols formProt vAlign noEndnote titlePg textDirection bidi rtlGutter docGrid printerSettings
    sectPrChange`),
  tblPr:
    words(`tblStyle tblpPr tblOverlap bidiVisual tblStyleRowBandSize tblStyleColBandSize tblW jc tblCellSpacing
    tblInd tblBorders shd tblLayout tblCellMar tblLook tblCaption tblDescription tblPrChange`),
  tblPrEx: words('tblW jc tblCellSpacing tblInd tblBorders shd tblLayout tblCellMar tblLook tblPrExChange'),
  tcPr: words(`cnfStyle tcW gridSpan hMerge vMerge tcBorders shd noWrap tcMar textDirection tcFitText vAlign hideMark
    headers cellIns cellDel cellMerge tcPrChange`),
  trPr: words(`cnfStyle divId gridBefore gridAfter wBefore wAfter cantSplit trHeight tblHeader tblCellSpacing jc hidden
    ins del trPrChange`),
  numPr: words('ilvl numId numberingChange ins'),
  pBdr: words('top left bottom right between bar'),
  pgBorders: words('top left bottom right'),
  tblBorders: sides,
  tcBorders: sides,
  tblCellMar: sides,
  tcMar: sides,
};

/** The local names that a property element may hold, in the schema's order; none for an element not known here. */
export function propertyOrder(localName: string): readonly string[] {
  // Without the check for an own key, an element called `constructor` would get a function
  // inherited from `Object.prototype` instead of an empty list.
  return Object.hasOwn(orders, localName) ? orders[localName]! : [];
}
