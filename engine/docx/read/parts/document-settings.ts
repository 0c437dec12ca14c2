// The settings of a document that its model carries.
import { attr, child, children, type XmlNode } from '#core/xml/node.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { EquationOptions } from '#docx/model/run.ts';
import { isOn, switchOf, twips, valOf } from '#docx/read/markup.ts';

/**
 * Reads the settings element into the fields that the document model takes over. The tab stop, the
 * decimal symbol and the hyphenation of capitals are set in every case; the other fields appear
 * only where the markup states a value that counts. Lengths come out in points.
 */
type Settings = Pick<
  WordDocumentModel,
  | 'defaultTabStop'
  | 'decimalSymbol'
  | 'compatibilityMode'
  | 'noTabHangInd'
  | 'doNotExpandShiftReturn'
  | 'doNotUseHTMLParagraphAutoSpacing'
  | 'compressesPunctuation'
  | 'dontUseIndentAsNumberingTabStop'
  | 'allowHyphenationAtTrackBottom'
  | 'useWord2013TrackBottomHyphenation'
  | 'alignBordersAndEdges'
  | 'autoHyphenation'
  | 'hyphenateCaps'
  | 'hyphenationZone'
  | 'equations'
  | 'consecutiveHyphenLimit'
  | 'differentOddEvenPages'
  | 'mirrorMargins'
>;

/**
 * Each name is both the element's name below `compat` and the key in the result, so it has to
 * match on both sides.
 */
const COMPATIBILITY = [
  'noTabHangInd',
  'doNotExpandShiftReturn',
  'doNotUseHTMLParagraphAutoSpacing',
  'dontUseIndentAsNumberingTabStop',
  'allowHyphenationAtTrackBottom',
] as const;

/** The settings part's values; the usual ones for a document without it. */
export function documentSettings(root: XmlNode | undefined): Settings {
  const compat = child(root, 'compat');
  const setting = (name: string) =>
    attr(
      children(compat, 'compatSetting').find(each => attr(each, 'name') === name),
      'val',
    );
  // Text without a number gives `NaN`, and `NaN > 0` is false, so the field is left out just as
  // for 0 or less. The limit for hyphens below works the same way.
  const mode = Number.parseInt(setting('compatibilityMode'), 10);
  // Has three outcomes: `0` makes false, other text makes true, and an empty value leaves the key
  // out.
  const trackBottom = setting('useWord2013TrackBottomHyphenation');
  const limit = Number.parseInt(valOf(root, 'consecutiveHyphenLimit') ?? '', 10);
  const zone = twips(child(root, 'hyphenationZone'), 'val');
  const equations = equationOptions(root);
  // 36 points are half an inch. With `||` an empty decimal symbol becomes a point too, which `??`
  // would let through. The markup says when capitals are not hyphenated, hence the negation.
  return {
    defaultTabStop: twips(child(root, 'defaultTabStop'), 'val') ?? 36,
    decimalSymbol: valOf(root, 'decimalSymbol') || '.',
    ...(mode > 0 && { compatibilityMode: mode }),
    ...(/^compressPunctuation/.test(valOf(root, 'characterSpacingControl') ?? '') && {
      compressesPunctuation: true,
    }),
    ...Object.fromEntries(
      COMPATIBILITY.filter(name => isOn(child(compat, name))).map(name => [name, true] as const),
    ),
    ...(trackBottom && { useWord2013TrackBottomHyphenation: trackBottom !== '0' }),
    ...(switchOf(root, 'alignBordersAndEdges') && { alignBordersAndEdges: true }),
    ...(switchOf(root, 'autoHyphenation') && { autoHyphenation: true }),
    hyphenateCaps: !switchOf(root, 'doNotHyphenateCaps'),
    ...(zone && { hyphenationZone: zone }),
    ...(equations && { equations }),
    ...(limit > 0 && { consecutiveHyphenLimit: limit }),
    ...(switchOf(root, 'evenAndOddHeaders') && { differentOddEvenPages: true }),
    ...(switchOf(root, 'mirrorMargins') && { mirrorMargins: true }),
  };
}

/** Those that the settings part states; nothing where it has the usual ones. */
function equationOptions(settings: XmlNode | undefined): EquationOptions | undefined {
  const properties = child(settings, 'mathPr');
  const value = (name: string) => valOf(properties, name);
  const align = value('defJc');
  const options: EquationOptions = {
    ...((align === 'left' || align === 'right') && { align }),
    ...(value('intLim') === 'undOvr' && { integrals: 'around' as const }),
    ...(value('naryLim') === 'subSup' && { sums: 'beside' as const }),
    ...(switchOf(properties, 'smallFrac') && { smallFractions: true }),
  };
  // An object without keys is still truthy, so it would put an empty `equations` into the
  // settings.
  return Object.keys(options).length > 0 ? options : undefined;
}
