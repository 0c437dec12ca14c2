// A new workbook: one empty sheet, with fresh ids as each new file has its own.
import { newGuid } from '#core/bytes/new-guid.ts';
import { escapeXml, newPackage, relationshipNamespace } from './package-parts.ts';
import { themePart } from './theme.ts';

/**
 * Both values are plain text. createBlankWorkbook passes them through escapeXml itself, so a
 * caller that escapes an ampersand beforehand gets it escaped twice.
 */
export interface BlankWorkbookOptions {
  /**
   * Not checked here for length or characters. The caller has to keep to Excel's own rule for
   * sheet names: 1 to 31 characters, without colon, slash, backslash, question mark, asterisk or
   * square brackets.
   */
  readonly sheetName: string;
  /** The folder that it will be saved into, with its last separator. */
  readonly location?: string;
}

const main = 'xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"';
/**
 * Stem of the extension namespaces; each use appends its own ending. XML compares namespaces
 * letter by letter, so a change here makes all of them unknown to a reader.
 */
const extensions = 'http://schemas.microsoft.com/office/spreadsheetml';
/**
 * Parts that take these declarations also list xr in mc:Ignorable, so that a reader without that
 * extension passes over its attributes. A prefix listed there must be declared, or the part is
 * invalid.
 */
const revision = `xmlns:mc="http://schemas.openxmlformats.org/markup-compatibility/2006" xmlns:xr="${extensions}/2014/revision"`;
/**
 * Three ids are drawn in each call, two in the workbook part and one in the sheet, so equal
 * options still give different bytes.
 */
export function createBlankWorkbook({ sheetName, location }: BlankWorkbookOptions): Uint8Array {
  // An undefined or empty location leaves the element out. Requires="x15" relies on the x15 prefix
  // that the workbook element declares below.
  const place = location
    ? `<mc:AlternateContent><mc:Choice Requires="x15"><x15ac:absPath xmlns:x15ac="${extensions}/2010/11/ac" url="${escapeXml(location)}"/></mc:Choice></mc:AlternateContent>`
    : '';
  // The sheet's r:id must be a key of links. Link targets are relative to the folder of the
  // workbook part: worksheets/sheet1.xml there is the part xl/worksheets/sheet1.xml here.
  return newPackage('xl/workbook.xml', {
    'xl/workbook.xml': {
      type: 'spreadsheetml.sheet.main',
      xml: `<workbook ${main} xmlns:r="${relationshipNamespace}" ${revision} xmlns:x15="${extensions}/2010/11/main" mc:Ignorable="x15 xr"><workbookPr defaultThemeVersion="166925"/>${place}<xr:revisionPtr revIDLastSave="0" documentId="8_${newGuid()}" xr6:coauthVersionLast="47" xr6:coauthVersionMax="47" xr10:uidLastSave="${newGuid()}" xmlns:xr6="${extensions}/2016/revision6" xmlns:xr10="${extensions}/2016/revision10"/><bookViews><workbookView xWindow="0" yWindow="0" windowWidth="28800" windowHeight="15000"/></bookViews><sheets><sheet name="${escapeXml(sheetName)}" sheetId="1" r:id="rId1"/></sheets><calcPr calcId="191029"/></workbook>`,
      links: {
        rId1: ['worksheet', 'worksheets/sheet1.xml'],
        rId2: ['theme', 'theme/theme1.xml'],
        rId3: ['styles', 'styles.xml'],
      },
    },
    'xl/worksheets/sheet1.xml': {
      type: 'spreadsheetml.worksheet',
      xml: `<worksheet ${main} xmlns:r="${relationshipNamespace}" ${revision} mc:Ignorable="xr" xr:uid="${newGuid()}"><dimension ref="A1"/><sheetViews><sheetView tabSelected="1" workbookViewId="0"/></sheetViews><sheetFormatPr defaultRowHeight="15"/><sheetData/><pageMargins left="0.7" right="0.7" top="0.75" bottom="0.75" header="0.3" footer="0.3"/></worksheet>`,
    },
    'xl/styles.xml': {
      type: 'spreadsheetml.styles',
      xml: `<styleSheet ${main}><fonts count="1"><font><sz val="11"/><color theme="1"/><name val="Calibri"/><family val="2"/><scheme val="minor"/></font></fonts><fills count="2"><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill></fills><borders count="1"><border><left/><right/><top/><bottom/><diagonal/></border></borders><cellStyleXfs count="1"><xf numFmtId="0" fontId="0" fillId="0" borderId="0"/></cellStyleXfs><cellXfs count="1"><xf numFmtId="0" fontId="0" fillId="0" borderId="0" xfId="0"/></cellXfs><cellStyles count="1"><cellStyle name="Normal" xfId="0" builtinId="0"/></cellStyles><dxfs count="0"/><tableStyles count="0" defaultTableStyle="TableStyleMedium2" defaultPivotStyle="PivotStyleLight16"/></styleSheet>`,
    },
    'xl/theme/theme1.xml': themePart,
  });
}
