// The pictures of headers and footers: a drawing of the old kind names them by the place where they stand.
import { attr, attrIfAny, child, descendants, type XmlNode } from '#core/xml/node.ts';
import type { ImagePrimitive } from '#types/scene.ts';
import { pictureDataUri } from '#xlsx/drawings/picture-data.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { storedShell } from '#xlsx/read/sheet-shell.ts';
import type { HeaderKind, HeaderVariant, Section } from './header-codes.ts';

/** In points. */
export interface HeaderPicture {
  readonly dataUri: string;
  readonly width: number;
  readonly height: number;
  /**
   * The parts cut off at each side, as fractions of the picture's width or height.
   */
  readonly crop?: {
    readonly left: number;
    readonly top: number;
    readonly right: number;
    readonly bottom: number;
  };
  readonly filters?: ImagePrimitive['filters'];
}

/**
 * The keys are those that `pictureKey` makes.
 */
export type HeaderPictures = ReadonlyMap<string, HeaderPicture>;

const variants = { odd: '', even: 'EVEN', first: 'FIRST' } as const;

/** Such as "LH" for the left part of a header, or "RFEVEN". */
export const pictureKey = (section: Section, kind: HeaderKind, variant: HeaderVariant): string =>
  `${section[0].toUpperCase()}${kind[0]}${variants[variant]}`;

const none: HeaderPictures = new Map();

/**
 * Follows the sheet's link to its drawing, then each shape's link to its image. A break in the
 * first step gives an empty map; a break at a single shape leaves out that shape alone.
 */
export function headerPictures({ package: source }: Workbook, sheet: Pick<Sheet, 'part'>): HeaderPictures {
  const id = attr(child(storedShell(source, sheet.part), 'legacyDrawingHF'), 'id');
  const drawing = id ? source.relationships(sheet.part).find(link => link.id === id) : undefined;
  if (!drawing || drawing.external || !source.has(drawing.target)) return none;
  // Ids belong to the part that holds them, so the drawing's "rId1" is another link than the
  // sheet's and needs a map of its own.
  const links = new Map(source.relationships(drawing.target).map(link => [link.id, link]));
  const found = new Map<string, HeaderPicture>();
  for (const shape of descendants(source.xml(drawing.target), 'shape')) {
    const image = descendants(shape, 'imagedata')[0];
    const link = image && links.get(attr(image, 'relid'));
    const size = sizeOf(attr(shape, 'style'));
    if (!link || link.external || !size || !source.has(link.target)) continue;
    const dataUri = pictureDataUri(source, link.target);
    // Keys are in capitals to match `pictureKey`, however the shape writes its id. Of two shapes
    // with the same id, the later one stays.
    if (dataUri) found.set(attr(shape, 'id').toUpperCase(), { dataUri, ...size, ...effectsOf(image) });
  }
  return found;
}

/**
 * Points in one of each unit; a pixel is 1/96 of an inch.
 */
const units: Readonly<Record<string, number>> = {
  pt: 1,
  px: 0.75,
  in: 72,
  cm: 72 / 2.54,
  mm: 72 / 25.4,
  pc: 12,
};

function sizeOf(style: string): { width: number; height: number } | undefined {
  // The name must stand at the start or right after a semicolon, so "stroke-width" is not taken
  // for "width". A number without a unit counts as pixels, and 0 means that nothing was found.
  const length = (name: string) => {
    const found = new RegExp(`(?:^|;)\\s*${name}\\s*:\\s*(-?[\\d.]+)\\s*(pt|px|in|cm|mm|pc)?`, 'i').exec(
      style,
    );
    return found ? Number(found[1]) * units[(found[2] ?? 'px').toLowerCase()] : 0;
  };
  const [width, height] = [length('width'), length('height')];
  return width > 0 && height > 0 ? { width, height } : undefined;
}

/** Fractions are written plainly, or in 65536ths with an "f" behind them. */
function fraction(image: XmlNode, name: string, usual: number): number {
  // "16384f" becomes 16384 / 65536 = 0.25. A missing attribute gives NaN and an empty one fails
  // the test for text, so both end at the usual value.
  const text = attrIfAny(image, name);
  const value = text?.endsWith('f') ? Number(text.slice(0, -1)) / 65_536 : Number(text);
  return text && Number.isFinite(value) ? value : usual;
}

function effectsOf(image: XmlNode): Pick<HeaderPicture, 'crop' | 'filters'> {
  const [left, top, right, bottom] = ['cropleft', 'croptop', 'cropright', 'cropbottom'].map(name =>
    fraction(image, name, 0),
  );
  // Cuts that would leave nothing, such as 0.6 on the left and 0.5 on the right, are dropped as a
  // whole and the picture is shown uncut.
  const isCut = [left, top, right, bottom].some(side => side !== 0) && left + right < 1 && top + bottom < 1;
  const isOn = (name: string) => /^t(rue)?$/.test(attr(image, name));
  const isTwoColored = isOn('bilevel');
  // A gain of 0.5 gives a contrast of -0.5, a gain of 4 gives 0.75. Two-colored pictures ignore
  // the gain: they take full contrast and turn gray as well.
  const gain = fraction(image, 'gain', 1);
  const brightness = fraction(image, 'blacklevel', 0) * 2;
  // A gain below 1 takes contrast away, one above adds it without end.
  const contrast = isTwoColored ? 1 : gain <= 1 ? gain - 1 : 1 - 1 / gain;
  // Only effects that change something get a key, so that an untouched picture carries no
  // `filters` at all.
  const filters = {
    ...((isTwoColored || isOn('grayscale')) && { grayscale: true }),
    ...((brightness !== 0 || contrast !== 0) && { luminance: { brightness, contrast } }),
  };
  return {
    ...(isCut && { crop: { left, top, right, bottom } }),
    ...(Object.keys(filters).length > 0 && { filters }),
  };
}
