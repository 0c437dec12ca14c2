// Presentations in the strict edition of the standard are read, and saved, in the one that all programs write.
//
// Besides the addresses of its vocabularies, that edition has other values: lengths with a unit, and percentages with
// their sign.
import { decodeXmlPart } from '#core/bytes/utf8-part.ts';
import { withUsualAddresses } from '#core/package/edition.ts';
import { emuPerPoint, pointsByUnit } from '#types/units.ts';
import { rewrittenPart } from './damage-marks.ts';

const colorChanges = ['red', 'green', 'blue', 'lum', 'sat', 'hue', 'alpha'].flatMap(name => [
  name,
  `${name}Mod`,
  `${name}Off`,
]);
const textLevels = ['pPr', 'defPPr', ...[1, 2, 3, 4, 5, 6, 7, 8, 9].map(level => `lvl${level}pPr`)];

/** Attributes that hold lengths or thousandths of a percent, by the elements that have them. */
const measured: readonly (readonly [elements: readonly string[], attributes: string])[] = [
  [[...colorChanges, 'shade', 'tint', 'spcPct', 'buSzPct', 'tmPct'], 'val bright contrast amt'],
  [['scrgbClr', 'hslClr', 'rgb', 'hsl'], 'r g b s l sat lum'],
  [['off', 'chOff', 'pos', 'pt', 'anchor', 'origin', 'by', 'from', 'to', 'rCtr'], 'x y z'],
  [['norm', 'up'], 'dx dy dz'],
  [['fillRect', 'fillToRect', 'srcRect', 'tileRect', 'rect'], 'l t r b'],
  [['outerShdw', 'reflection', 'relOff', 'xfrm', 'tile'], 'sx sy tx ty stA stPos endA endPos'],
  [['alphaBiLevel', 'biLevel', 'alphaModFix', 'alphaOutset', 'alphaRepl'], 'thresh amt rad a'],
  [['camera', 'sp3d', 'flatTx'], 'zoom z'],
  [['ahXY', 'ahPolar', 'arcTo'], 'minX maxX minY maxY minR maxR wR hR'],
  [['gs', 'tab', 'guide', 'miter', 'ds'], 'pos lim d sp'],
  [['tcPr', 'gridCol', 'tr'], 'marL marR marT marB w h'],
  [['bodyPr', 'normAutofit'], 'lIns tIns rIns bIns fontScale lnSpcReduction'],
  [['rPr', 'defRPr', 'endParaRPr'], 'spc baseline'],
  [textLevels, 'defTabSz'],
  [['cTn', 'tav', 'cMediaNode', 'presentation'], 'spd accel decel tm vol serverZoom'],
  [['restoredLeft', 'restoredTop'], 'sz'],
  [
    ['prSet'],
    'custScaleX custScaleY custLinFactX custLinFactY custLinFactNeighborX custLinFactNeighborY custRadScaleRad custRadScaleInc',
  ],
];
const attributesOf = new Map<string, ReadonlySet<string>>(
  measured.flatMap(([elements, attributes]) =>
    elements.map(element => [element, new Set(attributes.split(' '))] as const),
  ),
);

/** Charts count in whole percent. */
const wholePercent = new Set(
  'hPercent depthPercent thickness gapDepth gapWidth overlap bubbleScale holeSize secondPieSize lblOffset'.split(
    ' ',
  ),
);

const hasMeasures = /\d(?:%|mm|cm|in|p[tci])\s*["']/;
const measure = /(\s)([\w:]+)(\s*=\s*["'])(-?[\d.]+)(%|mm|cm|in|p[tci])(?=["'])/g;

function usualValue(element: string, attribute: string, value: number, unit: string): string {
  if (unit === '%') return String(Math.round(wholePercent.has(element) ? value : value * 1000) || 0);
  const points = value * pointsByUnit[unit]!;
  // The room between letters is counted in hundredths of a point.
  return String(Math.round(points * (attribute === 'spc' ? 100 : emuPerPoint)) || 0);
}

function withUsualValues(text: string): string {
  if (!hasMeasures.test(text)) return text;
  return text.replace(/<(?:[\w.-]+:)?(\w+)\s[^<>]*/g, (tag, element: string) => {
    const isWhole = wholePercent.has(element);
    const attributes = attributesOf.get(element);
    if (!isWhole && !attributes) return tag;
    return tag.replace(measure, (all, space, name: string, between, value: string, unit: string) =>
      (isWhole ? name === 'val' : attributes!.has(name))
        ? `${space}${name}${between}${usualValue(element, name, Number(value), unit)}`
        : all,
    );
  });
}

/** Whether a part of a strict presentation has to be translated. What an embedded file or custom data holds is its own. */
export const isTranslated = (part: string): boolean =>
  /\.(?:xml|rels)$/i.test(part) && !/^\/customXml\/[^/]*$/i.test(part);

/** The part's bytes in the usual edition. */
export function inUsualEdition(part: string, bytes: Uint8Array): Uint8Array {
  if (!isTranslated(part)) return bytes;
  return rewrittenPart(bytes, withUsualValues(withUsualAddresses(decodeXmlPart(bytes))));
}

/** Whether the relationships of a package itself lead to a document of the strict edition. */
export const leadsToStrict = (relationships: Uint8Array): boolean =>
  /["']http:\/\/purl\.oclc\.org\/ooxml\/officeDocument\/relationships\/officeDocument["']/.test(
    decodeXmlPart(relationships),
  );
