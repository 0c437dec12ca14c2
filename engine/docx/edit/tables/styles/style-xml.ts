// The definition of a table style, as documents store it.
import type { ThemeHex } from '#docx/edit/theme/theme-colors.ts';
import { type LineLook, type PartLook, tableParts } from './look-parts.ts';
import type { TableLook } from './table-looks.ts';

/**
 * linesOf walks this list, so borders come out in this sequence whatever the order in a look: the
 * schema of WordprocessingML prescribes it for these elements.
 */
const order = ['top', 'left', 'bottom', 'right', 'insideH', 'insideV'];

const letters: Readonly<Record<NonNullable<PartLook['letters']>, string>> = {
  bold: '<w:b/><w:bCs/>',
  capitals: '<w:b/><w:bCs/><w:caps/>',
  italic: '<w:i/><w:iCs/>',
  heading:
    '<w:rFonts w:asciiTheme="majorHAnsi" w:eastAsiaTheme="majorEastAsia" w:hAnsiTheme="majorHAnsi" w:cstheme="majorBidi"/><w:i/><w:iCs/>',
};

/**
 * Empty contents give no element at all, so a part without letters, lines or fill leaves no bare
 * tag behind.
 */
const holding = (name: string, inside: string) => (inside ? `<w:${name}>${inside}</w:${name}>` : '');

/** `hex` tells the colors of the document's theme; `base` is the style that tables have without any other. */
export function tableStyleXml(
  { id, name, family, rank, color }: TableLook,
  hex: ThemeHex,
  base?: string,
): string {
  const paint = (ink: string, own: string, theme: 'theme' | 'themeFill') => {
    if (ink === 'auto') return `w:${own}="auto"`;
    // An ink is a slot with an optional tint and shade: own+66 in a look whose color is accent2
    // gives slot accent2 and tint 66, and accent1-BF gives shade BF. An ink of another form throws
    // here, as exec then returns null.
    const [, wanted = '', tint, shade] = /^(\w+)(?:\+(\w+))?(?:-(\w+))?$/.exec(ink)!;
    const slot = wanted === 'own' ? (color ?? 'text1') : wanted;
    // Black has no darker shade.
    const darker = slot === 'text1' ? undefined : shade;
    // At most one of the two is written, and a tint goes before a shade.
    const more = tint ? ` w:${theme}Tint="${tint}"` : darker ? ` w:${theme}Shade="${darker}"` : '';
    const named = theme === 'theme' ? 'themeColor' : theme;
    return `w:${own}="${hex(slot, tint, darker)}" w:${named}="${slot}"${more}`;
  };
  // An ink of null writes nil, which takes a line away, while a side that no entry names is left
  // out by linesOf and so says nothing. Sizes are eighths of a point: the usual 4 is half a point.
  const side = ([, ink, size = 4, style]: LineLook, each: string) =>
    ink === null
      ? `<w:${each} w:val="nil"/>`
      : `<w:${each} w:val="${style ?? 'single'}" w:sz="${size}" w:space="0" ${paint(ink, 'color', 'theme')}/>`;
  const linesOf = ({ lines = [] }: PartLook) =>
    order
      .flatMap(each => {
        // The first entry that names a side counts, so a special one has to stand before a general
        // one.
        const line = lines.find(([sides]) => sides.split(' ').includes(each));
        return line ? [side(line, each)] : [];
      })
      .join('');
  const lettersOf = ({ letters: kind, ink }: PartLook) =>
    holding(
      'rPr',
      (kind ? letters[kind] : '') +
        (ink ? `<w:color ${paint(ink, 'val', 'theme')}/>` : '') +
        (kind === 'heading' ? '<w:sz w:val="26"/>' : ''),
    );
  const fillOf = ({ fill }: PartLook) =>
    fill ? `<w:shd w:val="clear" w:color="auto" ${paint(fill, 'fill', 'themeFill')}/>` : '';
  const { whole = {}, parts = {} } = tableParts[family]!;
  const special = Object.entries(parts).map(([type, look]) => {
    const cell = holding('tcPr', holding('tcBorders', linesOf(look)) + fillOf(look));
    const place = look.isRight ? '<w:pPr><w:jc w:val="right"/></w:pPr>' : '';
    return `<w:tblStylePr w:type="${type}">${place}${lettersOf(look)}${cell}</w:tblStylePr>`;
  });
  // Stripes are one row or one column wide; a family without parts has no use for the sizes.
  const bands =
    special.length > 0 ? '<w:tblStyleRowBandSize w:val="1"/><w:tblStyleColBandSize w:val="1"/>' : '';
  const margins =
    '<w:tblCellMar><w:top w:w="0" w:type="dxa"/><w:left w:w="108" w:type="dxa"/><w:bottom w:w="0" w:type="dxa"/><w:right w:w="108" w:type="dxa"/></w:tblCellMar>';
  const table = `<w:tblPr>${bands}<w:tblInd w:w="0" w:type="dxa"/>${holding('tblBorders', linesOf(whole))}${margins}</w:tblPr>`;
  const basedOn = base === undefined ? '' : `<w:basedOn w:val="${base}"/>`;
  const spacing = '<w:pPr><w:spacing w:after="0" w:line="240" w:lineRule="auto"/></w:pPr>';
  return `<w:style w:type="table" w:styleId="${id}"><w:name w:val="${name}"/>${basedOn}<w:uiPriority w:val="${rank}"/>${spacing}${lettersOf(whole)}${table}${holding('tcPr', fillOf(whole))}${special.join('')}</w:style>`;
}
