// The notes and handout masters that a presentation gets when it has none.
import { newGuid } from '#core/bytes/new-guid.ts';
import { escapeText, escapeXml } from '#core/xml/entities.ts';
import { tr } from '#types/tr.ts';

/**
 * Language and date are given as plain text; the functions here escape them when they write the
 * markup.
 */
export interface StockMaster {
  /** The language of its texts. */
  readonly lang: string;
  /** What its date shows until it is brought up to date. */
  readonly date: string;
  /** The page in EMU. */
  readonly width: number;
  readonly height: number;
}

/**
 * The shapes below use these prefixes without declaring them, so the root element has to.
 */
const namespaces =
  'xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships" xmlns:p="http://schemas.openxmlformats.org/presentationml/2006/main"';
const colorMap =
  '<p:clrMap bg1="lt1" tx1="dk1" bg2="lt2" tx2="dk2" accent1="accent1" accent2="accent2" accent3="accent3" accent4="accent4" accent5="accent5" accent6="accent6" hlink="hlink" folHlink="folHlink"/>';
/**
 * The group that holds the shapes has id 1, so theirs begin at 2.
 */
const treeHead =
  '<p:nvGrpSpPr><p:cNvPr id="1" name=""/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="0" cy="0"/><a:chOff x="0" y="0"/><a:chExt cx="0" cy="0"/></a:xfrm></p:grpSpPr>';
const background = '<p:bg><p:bgRef idx="1001"><a:schemeClr val="bg1"/></p:bgRef></p:bg>';

/**
 * Name, placeholder attributes and content go into the markup as they are, so they must be escaped
 * already.
 */
interface Corner {
  readonly id: number;
  readonly name: string;
  readonly ph: string;
  readonly side: 'left' | 'right';
  readonly edge: 'top' | 'bottom';
  readonly content: string;
}

/** A small text in a corner of the page: header, footer, date or number. */
function corner({ id, name, ph, side, edge, content }: Corner, { width, height }: StockMaster): string {
  // On a page of 6858000 by 9144000 a corner measures 2971571 by 459029. One on the right then
  // starts at x 3886429 and one at the bottom at y 8684971. The width is less than half the page,
  // so left and right never touch.
  const [cx, cy] = [Math.round(width * 0.4333), Math.round(height * 0.0502)];
  const x = side === 'left' ? 0 : width - cx;
  const y = edge === 'top' ? 0 : height - cy;
  const anchor = edge === 'bottom' ? ' anchor="b"' : '';
  // The alignment goes into the list style and not into the paragraph, so it survives when the
  // paragraphs are replaced later.
  const align = side === 'left' ? 'l' : 'r';
  return `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="${name}"/><p:cNvSpPr><a:spLocks noGrp="1"/></p:cNvSpPr><p:nvPr><p:ph ${ph}/></p:nvPr></p:nvSpPr><p:spPr><a:xfrm><a:off x="${x}" y="${y}"/><a:ext cx="${cx}" cy="${cy}"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></p:spPr><p:txBody><a:bodyPr vert="horz" lIns="91440" tIns="45720" rIns="91440" bIns="45720" rtlCol="0"${anchor}/><a:lstStyle><a:lvl1pPr algn="${align}"><a:defRPr sz="1200"/></a:lvl1pPr></a:lstStyle><a:p>${content}</a:p></p:txBody></p:sp>`;
}

/**
 * Returns header, date, footer and number in this order, which the notes master relies on when it
 * takes them apart. The indexes are for the last three, as the header has none. Ids 4 and 5 stay
 * free for the picture and the notes.
 */
function corners(master: StockMaster, indexes: readonly [number, number, number]): string[] {
  const lang = escapeXml(master.lang);
  const end = `<a:endParaRPr lang="${lang}"/>`;
  // Each field gets a GUID of its own, and its text is only what shows until the field is brought
  // up to date.
  const field = (type: string, text: string) =>
    `<a:fld id="${newGuid()}" type="${type}"><a:rPr lang="${lang}"/><a:t>${escapeText(text)}</a:t></a:fld>${end}`;
  const [date, footer, number] = indexes;
  const all: readonly Corner[] = [
    {
      id: 2,
      name: 'Header Placeholder 1',
      ph: 'type="hdr" sz="quarter"',
      side: 'left',
      edge: 'top',
      content: end,
    },
    {
      id: 3,
      name: 'Date Placeholder 2',
      ph: `type="dt" ${date === 1 ? 'sz="quarter" ' : ''}idx="${date}"`,
      side: 'right',
      edge: 'top',
      content: field('datetimeFigureOut', master.date),
    },
    {
      id: 6,
      name: 'Footer Placeholder 5',
      ph: `type="ftr" sz="quarter" idx="${footer}"`,
      side: 'left',
      edge: 'bottom',
      content: end,
    },
    {
      id: 7,
      name: 'Slide Number Placeholder 6',
      ph: `type="sldNum" sz="quarter" idx="${number}"`,
      side: 'right',
      edge: 'bottom',
      content: field('slidenum', '‹#›'),
    },
  ];
  return all.map(each => corner(each, master));
}

/**
 * What comes after the color map is passed separately because the order of these elements is
 * fixed; notes styles may not come before it.
 */
const page = (root: string, shapes: string, after = '') =>
  `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n<p:${root} ${namespaces}><p:cSld>${background}<p:spTree>${treeHead}${shapes}</p:spTree></p:cSld>${colorMap}${after}</p:${root}>`;

/** A notes master: the slide above its notes, with header, date, footer and number around them. */
export function defaultNotesMasterXml(master: StockMaster): string {
  const { width, height } = master;
  // The picture has index 2 and the notes have 3, so the corners take 1, 4 and 5.
  const [header, date, footer, number] = corners(master, [1, 4, 5]);
  // The smaller limit wins: a page of 9144000 by 6858000 allows 7315200 by its width but 4114800
  // by its height, so the picture becomes 4114800 by 2314575. At 16:9 it is at most 0.3375 of the
  // page high and starts at 0.125, so it ends above the notes, which start at 0.48.
  const imageWidth = Math.round(Math.min(width * 0.8, height * 0.6));
  const imageHeight = Math.round((imageWidth * 9) / 16);
  const image = `<p:sp><p:nvSpPr><p:cNvPr id="4" name="${tr('Slide Image Placeholder')} 3"/><p:cNvSpPr><a:spLocks noGrp="1" noRot="1" noChangeAspect="1"/></p:cNvSpPr><p:nvPr><p:ph type="sldImg" idx="2"/></p:nvPr></p:nvSpPr><p:spPr><a:xfrm><a:off x="${Math.round((width - imageWidth) / 2)}" y="${Math.round(height * 0.125)}"/><a:ext cx="${imageWidth}" cy="${imageHeight}"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom><a:noFill/><a:ln w="12700"><a:solidFill><a:prstClr val="black"/></a:solidFill></a:ln></p:spPr></p:sp>`;
  const lang = escapeXml(master.lang);
  // The notes end at 0.87 of the height, clear of the bottom corners, which start at about 0.95.
  const body = `<p:sp><p:nvSpPr><p:cNvPr id="5" name="${tr('Notes Placeholder')} 4"/><p:cNvSpPr><a:spLocks noGrp="1"/></p:cNvSpPr><p:nvPr><p:ph type="body" sz="quarter" idx="3"/></p:nvPr></p:nvSpPr><p:spPr><a:xfrm><a:off x="${Math.round(width * 0.1)}" y="${Math.round(height * 0.48)}"/><a:ext cx="${Math.round(width * 0.8)}" cy="${Math.round(height * 0.39)}"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></p:spPr><p:txBody><a:bodyPr vert="horz" lIns="91440" tIns="45720" rIns="91440" bIns="45720" rtlCol="0"/><a:lstStyle/><a:p><a:pPr lvl="0"/><a:r><a:rPr lang="${lang}"/><a:t>${tr('Click to edit Master text styles')}</a:t></a:r></a:p></p:txBody></p:sp>`;
  const shapes = [header, date, image, body, footer, number].join('');
  return page('notesMaster', shapes, `<p:notesStyle>${notesLevels}</p:notesStyle>`);
}

/** A handout master: four corners around the slides that are printed on the page. */
export function defaultHandoutMasterXml(master: StockMaster): string {
  // There is neither picture nor notes here, so the indexes run on without a gap.
  return page('handoutMaster', corners(master, [1, 2, 3]).join(''));
}

/**
 * Nine levels at 12 points, each indented 457200 EMU more than the last: the first starts at 0,
 * the ninth at 3657600. This is built once when the module loads, which is before anybody can call
 * the function above that uses it.
 */
const notesLevels = Array.from(
  { length: 9 },
  (_, level) =>
    `<a:lvl${level + 1}pPr marL="${level * 457_200}" algn="l" defTabSz="914400" rtl="0" eaLnBrk="1" latinLnBrk="0" hangingPunct="1"><a:defRPr sz="1200" kern="1200"><a:solidFill><a:schemeClr val="tx1"/></a:solidFill><a:latin typeface="+mn-lt"/><a:ea typeface="+mn-ea"/><a:cs typeface="+mn-cs"/></a:defRPr></a:lvl${level + 1}pPr>`,
).join('');
