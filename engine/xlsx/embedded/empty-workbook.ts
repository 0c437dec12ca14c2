// A workbook of one empty sheet with nothing but what every program needs.
import { OfficePackage } from '#core/package/office-package.ts';
import { escapeXml } from '#core/xml/entities.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { readWorkbook } from '#xlsx/read/workbook.ts';

/**
 * Put in front of each part's markup when it is encoded, so the templates below begin at their
 * root element.
 */
const head = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\r\n';
const main = 'xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"';
/**
 * Both the base of the relationship types and the namespace bound to `r` in the workbook part, so
 * `r:id` there is understood as a relationship id.
 */
const links = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const packages = 'http://schemas.openxmlformats.org/package/2006';
const types = 'application/vnd.openxmlformats-officedocument.spreadsheetml';

/**
 * A target counts from the folder of the part that owns the relationship: `worksheets/sheet1.xml`
 * beside `xl/workbook.xml` means `xl/worksheets/sheet1.xml`. Arguments go in unescaped.
 */
const relationship = (id: string, type: string, target: string) =>
  `<Relationship Id="${id}" Type="${links}/${type}" Target="${target}"/>`;
const relationships = (content: string) =>
  `<Relationships xmlns="${packages}/relationships">${content}</Relationships>`;
/**
 * Takes the path below `xl/`. Without an override, a part would get the plain `application/xml` of
 * the `xml` default.
 */
const override = (part: string, type: string) =>
  `<Override PartName="/xl/${part}" ContentType="${types}.${type}+xml"/>`;
/**
 * Zeros for font, fill and border point at the first entry of each list in the styles, so those
 * lists can't be left empty.
 */
const plain = 'numFmtId="0" fontId="0" fillId="0" borderId="0"';

/**
 * The parts hang together by ids: `rId1` of the sheet has to match the workbook's relationships,
 * and a further part needs both a relationship and an override. Only the sheet's name comes from
 * outside, hence the escaping.
 */
export function emptyWorkbook(sheet: string): Workbook {
  const parts = {
    '[Content_Types].xml': `<Types xmlns="${packages}/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Default Extension="xml" ContentType="application/xml"/>${override('workbook.xml', 'sheet.main')}${override('worksheets/sheet1.xml', 'worksheet')}${override('styles.xml', 'styles')}</Types>`,
    '_rels/.rels': relationships(relationship('rId1', 'officeDocument', 'xl/workbook.xml')),
    'xl/workbook.xml': `<workbook ${main} xmlns:r="${links}"><bookViews><workbookView/></bookViews><sheets><sheet name="${escapeXml(sheet)}" sheetId="1" r:id="rId1"/></sheets></workbook>`,
    'xl/_rels/workbook.xml.rels': relationships(
      relationship('rId1', 'worksheet', 'worksheets/sheet1.xml') +
        relationship('rId2', 'styles', 'styles.xml'),
    ),
    'xl/worksheets/sheet1.xml': `<worksheet ${main}><sheetViews><sheetView tabSelected="1" workbookViewId="0"/></sheetViews><sheetFormatPr defaultRowHeight="15"/><sheetData/></worksheet>`,
    'xl/styles.xml': `<styleSheet ${main}><fonts count="1"><font><sz val="11"/><name val="Calibri"/><family val="2"/></font></fonts><fills count="2"><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill></fills><borders count="1"><border><left/><right/><top/><bottom/><diagonal/></border></borders><cellStyleXfs count="1"><xf ${plain}/></cellStyleXfs><cellXfs count="1"><xf ${plain} xfId="0"/></cellXfs><cellStyles count="1"><cellStyle name="Normal" xfId="0" builtinId="0"/></cellStyles></styleSheet>`,
  };
  const encoder = new TextEncoder();
  // The keys become part names as they stand; `TextEncoder` writes UTF-8, as the declaration in
  // `head` says.
  const bytes = Object.entries(parts).map(([name, xml]) => [name, encoder.encode(head + xml)] as const);
  return readWorkbook(OfficePackage.fromParts(Object.fromEntries(bytes)));
}
