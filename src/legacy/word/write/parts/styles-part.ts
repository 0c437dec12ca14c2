// The styles of the new document: those of the old one, over what old documents have when nothing is stated.
import { escapeXml } from '#core/xml/entities.ts';
import { languageNumbered } from '#formats/locale/language-ids.ts';
import { applyChp } from '#legacy/word/read/properties/character-properties.ts';
import { sprms } from '#legacy/word/read/properties/sprms.ts';
import { applyTap, type Tap } from '#legacy/word/read/properties/table-properties.ts';
import { NO_STYLE, type Style, styleTypes } from '#legacy/word/read/styles.ts';
import type { WordDocument } from '#legacy/word/read/word-document.ts';
import { around, attributes, listed, switched, valued } from '#legacy/word/write/markup/markup.ts';
import { paragraphLook } from '#legacy/word/write/markup/paragraph-properties.ts';
import { rPr } from '#legacy/word/write/markup/run-properties.ts';
import { cellMargins, tableBorders } from '#legacy/word/write/markup/table-markup.ts';

/**
 * Counted in half-points, as `sz` and `szCs` are, so 20 is 10 points.
 */
const usualSize = 20;
const usualFont = 'Times New Roman';

/**
 * The shared defaults come first, then the document's own styles in their old order, then the
 * standard ones it lacks. Empty slots in `doc.styles` write nothing, yet they still count towards
 * `istd`, because styles refer to each other by their place in that list.
 */
export function stylesXml(doc: WordDocument): string {
  const styles = doc.styles.flatMap((style, istd) => (style ? [styleXml(doc, style, istd)] : []));
  return defaults(doc) + styles.join('') + missingStyles(doc);
}

function defaults(doc: WordDocument): string {
  // Two gaps are filled here: `map` replaces an empty name, and the defaults in the pattern serve
  // a list with fewer than three names. So `['Arial', '']` gives Arial, Times New Roman and Times
  // New Roman.
  const [ascii = usualFont, eastAsia = usualFont, hAnsi = usualFont] = doc.usualFonts.map(
    name => name || usualFont,
  );
  const size = valued('sz', usualSize) + valued('szCs', usualSize);
  const fonts = `<w:rFonts${attributes({ ascii, hAnsi, eastAsia, cs: usualFont })}/>`;
  const language = listed('lang', {
    val: languageNumbered(doc.language) ?? 'en-US',
    eastAsia: 'en-US',
    bidi: 'ar-SA',
  });
  // Widow control counts as on in this format when nothing is said, so the defaults have to switch
  // it off outright.
  return `<w:docDefaults><w:rPrDefault><w:rPr>${fonts}${size}${language}</w:rPr></w:rPrDefault><w:pPrDefault><w:pPr><w:widowControl w:val="0"/></w:pPr></w:pPrDefault></w:docDefaults>`;
}

/** Styles that the gallery offers beside the document's own. */
const offered = /^(?:Normal|heading \d|Title|Subtitle|Strong|Emphasis|caption)$/;

/**
 * Keyed by the type number of a style. A style becomes the default of its type only if it bears
 * exactly this name.
 */
const usualNames: Readonly<Record<number, string>> = {
  1: 'Normal',
  2: 'Default Paragraph Font',
  3: 'Normal Table',
  4: 'No List',
};

function styleXml(doc: WordDocument, style: Style, istd: number): string {
  const { type, id, name, aliases, isOwn, base, next, link, isHidden } = style;
  // A style that refers to itself, to `NO_STYLE` or to an empty slot gives undefined, and the
  // element for that reference is then left out.
  const other = (number: number) => (number === NO_STYLE || number === istd ? undefined : doc.styles[number]);
  const based = other(base);
  // Zero means no link here, so it must not be looked up as the style in slot 0.
  const linked = link === 0 ? undefined : other(link);
  const inherited = base === NO_STYLE ? {} : doc.styleChp(base);
  // The style's own changes start from an empty set, and the look of its base goes in beside them.
  // `rStyle` is taken out before the rest reaches `rPr`.
  const { rStyle: _, ...chp } = applyChp({}, style.chpx, inherited, doc.fonts);
  const pap = doc.stylePap(istd);
  const head = attributes({
    type: styleTypes[type as keyof typeof styleTypes] ?? 'paragraph',
    ...(usualNames[type] === name && { default: true }),
    ...(isOwn && { customStyle: true }),
    styleId: id,
  });
  // The elements stand in the order that the schema of styles demands, so a new one has to go in
  // its proper place. `basedOn` needs a base of the same type and `link` a partner of another
  // type, while `next` is for paragraph styles (type 1) only.
  return [
    `<w:style${head}>`,
    valued('name', name),
    aliases ? `<w:aliases w:val="${escapeXml(aliases)}"/>` : '',
    valued('basedOn', based?.type === type ? based.id : undefined),
    valued('next', type === 1 ? other(next)?.id : undefined),
    valued('link', linked && linked.type !== type ? linked.id : undefined),
    isHidden ? switched('semiHidden', true) : '',
    !isHidden && type < 3 && (isOwn || offered.test(name)) ? switched('qFormat', true) : '',
    around('pPr', type === 2 ? '' : paragraphLook(pap)),
    around('rPr', rPr(chp, doc.styles)),
    type === 3 ? tableLook(style) : '',
    '</w:style>',
  ].join('');
}

/** Rows state most of their look themselves, for programs that knew no styles of tables. */
function tableLook({ tapx }: Style): string {
  // The changes are applied in turn to one growing set of table properties, of which only borders
  // and cell margins are used.
  const { borders, margins } = sprms(tapx).reduce<Tap>(applyTap, {});
  return around('tblPr', tableBorders(borders) + cellMargins(margins));
}

/** What every document of today has. */
const expected = [
  ['paragraph', 'Normal', 'Normal'],
  ['character', 'DefaultParagraphFont', 'Default Paragraph Font'],
  ['table', 'TableNormal', 'Normal Table'],
  ['numbering', 'NoList', 'No List'],
] as const;

/**
 * Looks for each standard style by name, not by id, and adds a bare default one where no style of
 * the document has that name.
 */
const missingStyles = (doc: WordDocument): string =>
  expected
    .filter(([, , name]) => !doc.styles.some(style => style?.name === name))
    .map(([type, id, name]) => {
      // Margins are in twentieths of a point: 108 is 5.4 points on either side.
      const margins = type === 'table' ? around('tblPr', cellMargins({ left: 108, right: 108 })) : '';
      return `<w:style w:type="${type}" w:default="1" w:styleId="${id}">${valued('name', name)}${margins}</w:style>`;
    })
    .join('');
