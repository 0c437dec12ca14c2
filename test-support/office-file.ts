// Makes small Office packages for tests from nothing but the texts of their parts.
import { strFromU8, strToU8, unzipSync, type Zippable, zipSync } from 'fflate';

/** A part's text or bytes by its name in the package, without a leading slash. */
export type Parts = Record<string, string | Uint8Array>;

const xmlHead = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n';
const officeRelationships = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const packageRelationships = 'http://schemas.openxmlformats.org/package/2006/relationships';
const ooxml = 'application/vnd.openxmlformats-officedocument';

/** Namespaces that nearly every part declares, to be set into a root element's tag. */
export const wordNamespaces = `xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main" xmlns:r="${officeRelationships}"`;
export const sheetNamespaces = `xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main" xmlns:r="${officeRelationships}"`;
export const slideNamespaces = `xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main" xmlns:p="http://schemas.openxmlformats.org/presentationml/2006/main" xmlns:r="${officeRelationships}"`;

/** Zips parts as they are, in their order; every entry gets the same time, so equal parts give equal bytes. */
export function packageOf(parts: Parts): Uint8Array {
  const entries: Zippable = {};
  for (const [name, content] of Object.entries(parts)) {
    entries[name] = typeof content === 'string' ? strToU8(content) : content;
  }
  return zipSync(entries, { mtime: new Date(1980, 0, 1) });
}

/** The package with another text for one of its parts. */
export function withPart(file: Uint8Array, name: string, change: (text: string) => string): Uint8Array {
  const parts = unzipSync(file);
  return packageOf({ ...parts, [name]: change(strFromU8(parts[name]!)) });
}

/** The text of a relationships part: each entry is id → [type's last segment, target, external]. */
export function relationships(
  links: Record<string, readonly [type: string, target: string, external?: true]>,
): string {
  const each = Object.entries(links).map(
    ([id, [type, target, external]]) =>
      `<Relationship Id="${id}" Type="${type.includes('/') ? type : `${officeRelationships}/${type}`}" Target="${target}"${external ? ' TargetMode="External"' : ''}/>`,
  );
  return `${xmlHead}<Relationships xmlns="${packageRelationships}">${each.join('')}</Relationships>`;
}

/** The text of `[Content_Types].xml` with an override for each named part. */
export function contentTypes(overrides: Record<string, string>): string {
  const each = Object.entries(overrides).map(
    ([name, type]) =>
      `<Override PartName="/${name}" ContentType="${type.includes('/') ? type : `${ooxml}.${type}+xml`}"/>`,
  );
  return `${xmlHead}<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Default Extension="xml" ContentType="application/xml"/><Default Extension="png" ContentType="image/png"/><Default Extension="jpeg" ContentType="image/jpeg"/>${each.join('')}</Types>`;
}

/**
 * A Word document whose body holds `body` (WordprocessingML). `extra` adds parts or replaces those made here;
 * whoever adds a part that the document refers to also gives `word/_rels/document.xml.rels` and the content types.
 */
export function wordFile(body: string, extra: Parts = {}): Uint8Array {
  return packageOf({
    '[Content_Types].xml': contentTypes({ 'word/document.xml': 'wordprocessingml.document.main' }),
    '_rels/.rels': relationships({ rId1: ['officeDocument', 'word/document.xml'] }),
    'word/document.xml': `${xmlHead}<w:document ${wordNamespaces}><w:body>${body}</w:body></w:document>`,
    ...extra,
  });
}

/** A workbook with one sheet for each entry of `sheets`: its name → the content of its `worksheet` element. */
export function sheetFile(sheets: Record<string, string>, extra: Parts = {}): Uint8Array {
  const names = Object.keys(sheets);
  const part = (index: number) => `xl/worksheets/sheet${index + 1}.xml`;
  const types: Record<string, string> = { 'xl/workbook.xml': 'spreadsheetml.sheet.main' };
  const links: Record<string, readonly [string, string]> = {};
  const made: Parts = {};
  names.forEach((name, index) => {
    types[part(index)] = 'spreadsheetml.worksheet';
    links[`rId${index + 1}`] = ['worksheet', `worksheets/sheet${index + 1}.xml`];
    made[part(index)] = `${xmlHead}<worksheet ${sheetNamespaces}>${sheets[name]}</worksheet>`;
  });
  const list = names.map(
    (name, index) => `<sheet name="${name}" sheetId="${index + 1}" r:id="rId${index + 1}"/>`,
  );
  return packageOf({
    '[Content_Types].xml': contentTypes(types),
    '_rels/.rels': relationships({ rId1: ['officeDocument', 'xl/workbook.xml'] }),
    'xl/workbook.xml': `${xmlHead}<workbook ${sheetNamespaces}><sheets>${list.join('')}</sheets></workbook>`,
    'xl/_rels/workbook.xml.rels': relationships(links),
    ...made,
    ...extra,
  });
}

const emptyTree = '<p:nvGrpSpPr><p:cNvPr id="1" name=""/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr/>';
const colorMap =
  '<p:clrMap bg1="lt1" tx1="dk1" bg2="lt2" tx2="dk2" accent1="accent1" accent2="accent2" accent3="accent3" accent4="accent4" accent5="accent5" accent6="accent6" hlink="hlink" folHlink="folHlink"/>';
const themeColors = Object.entries({
  dk1: '000000',
  lt1: 'FFFFFF',
  dk2: '44546A',
  lt2: 'E7E6E6',
  accent1: '4472C4',
  accent2: 'ED7D31',
  accent3: 'A5A5A5',
  accent4: 'FFC000',
  accent5: '5B9BD5',
  accent6: '70AD47',
  hlink: '0563C1',
  folHlink: '954F72',
})
  .map(([name, color]) => `<a:${name}><a:srgbClr val="${color}"/></a:${name}>`)
  .join('');
const solid = '<a:solidFill><a:schemeClr val="phClr"/></a:solidFill>';

/** A small theme with the usual colors, and Calibri for both fonts. */
export const themeXml = `${xmlHead}<a:theme xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main" name="Test"><a:themeElements><a:clrScheme name="Test">${themeColors}</a:clrScheme><a:fontScheme name="Test"><a:majorFont><a:latin typeface="Calibri"/><a:ea typeface=""/><a:cs typeface=""/></a:majorFont><a:minorFont><a:latin typeface="Calibri"/><a:ea typeface=""/><a:cs typeface=""/></a:minorFont></a:fontScheme><a:fmtScheme name="Test"><a:fillStyleLst>${solid.repeat(3)}</a:fillStyleLst><a:lnStyleLst>${`<a:ln w="6350">${solid}</a:ln>`.repeat(3)}</a:lnStyleLst><a:effectStyleLst>${'<a:effectStyle><a:effectLst/></a:effectStyle>'.repeat(3)}</a:effectStyleLst><a:bgFillStyleLst>${solid.repeat(3)}</a:bgFillStyleLst></a:fmtScheme></a:themeElements></a:theme>`;

/**
 * A presentation of 12192000 by 6858000 EMU with one master and one layout. Each entry of `slides` is what
 * stands in that slide's shape tree after the group's own properties.
 */
export function slideFile(slides: readonly string[], extra: Parts = {}): Uint8Array {
  const slide = (index: number) => `ppt/slides/slide${index + 1}.xml`;
  const types: Record<string, string> = {
    'ppt/presentation.xml': 'presentationml.presentation.main',
    'ppt/slideMasters/slideMaster1.xml': 'presentationml.slideMaster',
    'ppt/slideLayouts/slideLayout1.xml': 'presentationml.slideLayout',
    'ppt/theme/theme1.xml': 'theme',
  };
  const links: Record<string, readonly [string, string]> = {
    rId1: ['slideMaster', 'slideMasters/slideMaster1.xml'],
    rId2: ['theme', 'theme/theme1.xml'],
  };
  const made: Parts = {};
  slides.forEach((shapes, index) => {
    types[slide(index)] = 'presentationml.slide';
    links[`rId${index + 10}`] = ['slide', `slides/slide${index + 1}.xml`];
    made[slide(index)] =
      `${xmlHead}<p:sld ${slideNamespaces}><p:cSld><p:spTree>${emptyTree}${shapes}</p:spTree></p:cSld><p:clrMapOvr><a:masterClrMapping/></p:clrMapOvr></p:sld>`;
    made[`ppt/slides/_rels/slide${index + 1}.xml.rels`] = relationships({
      rId1: ['slideLayout', '../slideLayouts/slideLayout1.xml'],
    });
  });
  const ids = slides.map((_, index) => `<p:sldId id="${256 + index}" r:id="rId${index + 10}"/>`).join('');
  return packageOf({
    '[Content_Types].xml': contentTypes(types),
    '_rels/.rels': relationships({ rId1: ['officeDocument', 'ppt/presentation.xml'] }),
    'ppt/presentation.xml': `${xmlHead}<p:presentation ${slideNamespaces}><p:sldMasterIdLst><p:sldMasterId id="2147483648" r:id="rId1"/></p:sldMasterIdLst><p:sldIdLst>${ids}</p:sldIdLst><p:sldSz cx="12192000" cy="6858000"/><p:notesSz cx="6858000" cy="9144000"/></p:presentation>`,
    'ppt/_rels/presentation.xml.rels': relationships(links),
    'ppt/slideMasters/slideMaster1.xml': `${xmlHead}<p:sldMaster ${slideNamespaces}><p:cSld><p:spTree>${emptyTree}</p:spTree></p:cSld>${colorMap}<p:sldLayoutIdLst><p:sldLayoutId id="2147483649" r:id="rId1"/></p:sldLayoutIdLst></p:sldMaster>`,
    'ppt/slideMasters/_rels/slideMaster1.xml.rels': relationships({
      rId1: ['slideLayout', '../slideLayouts/slideLayout1.xml'],
      rId2: ['theme', '../theme/theme1.xml'],
    }),
    'ppt/slideLayouts/slideLayout1.xml': `${xmlHead}<p:sldLayout ${slideNamespaces} type="blank"><p:cSld name="Blank"><p:spTree>${emptyTree}</p:spTree></p:cSld><p:clrMapOvr><a:masterClrMapping/></p:clrMapOvr></p:sldLayout>`,
    'ppt/slideLayouts/_rels/slideLayout1.xml.rels': relationships({
      rId1: ['slideMaster', '../slideMasters/slideMaster1.xml'],
    }),
    'ppt/theme/theme1.xml': themeXml,
    ...made,
    ...extra,
  });
}
