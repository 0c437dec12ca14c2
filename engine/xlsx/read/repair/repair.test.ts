/*
 * Builds small workbooks in memory, breaks them, has them repaired and checks two things: the
 * lines that tell what was lost, and the parts found when the result is opened again. Most damage
 * is made by unzipping, changing or dropping parts, zipping anew and cutting bytes off the end. A
 * zip ends with a record of 22 bytes that leads to its directory, so cuts of 22 to 100 bytes spoil
 * the directory but leave the parts whole. Two tests call the helpers for rows and cells directly.
 * The shared workbook is copied before a byte changes, so the order of tests doesn't matter.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';
import { OfficePackage } from '#core/package/office-package.ts';
import { relationships, sheetFile } from '#test-support/office-file.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { xlsxPackageDamaged } from './package-damage.ts';
import { repairWorkbook } from './repair-workbook.ts';
import { rowFromCells } from './sheet-rows.ts';
import { withSoundCells } from './sound-cells.ts';

/**
 * The text stands in the cell itself, so these rows need no part for shared texts and can't cause
 * a line about lost ones.
 */
const row = (number: number, text: string) =>
  `<row r="${number}"><c r="A${number}" t="inlineStr"><is><t>${text}</t></is></c></row>`;
const workbook = sheetFile({ Income: `<sheetData>${row(1, 'kept')}</sheetData>`, Costs: '<sheetData/>' });
/**
 * Each directory entry begins with these four bytes. The decoding makes one character of each
 * byte, so that an index in the text is an offset in the bytes too.
 */
const directory = new TextDecoder('latin1').decode(workbook).indexOf('PK\u0001\u0002');

/**
 * Takes the first child of the root for the list of sheets, which holds only while no workbookPr
 * stands before it.
 */
const sheetNames = (bytes: Uint8Array) =>
  new OfficePackage(bytes).xml('xl/workbook.xml').children[0]!.children.map(sheet => sheet.attributes.name);

test('a workbook without its directory comes back whole', () => {
  const cut = workbook.slice(0, directory);
  assert.ok(xlsxPackageDamaged(cut) && !xlsxPackageDamaged(workbook));
  const repaired = repairWorkbook(cut);
  assert.ok(repaired);
  assert.deepEqual(repaired.removed, []);
  assert.deepEqual(sheetNames(repaired.bytes), ['Income', 'Costs']);
  // A repair writes sheets back only where their text changed, and keeps a workbook part that
  // leads to every sheet. So these three must come out byte for byte.
  const same = (name: string) => assert.deepEqual(unzipSync(repaired.bytes)[name], unzipSync(workbook)[name]);
  ['xl/workbook.xml', 'xl/worksheets/sheet1.xml', 'xl/worksheets/sheet2.xml'].forEach(same);
});

test('what was cut off or damaged is left out and told', () => {
  const parts = unzipSync(workbook);
  const sheet = new TextDecoder().decode(parts['xl/worksheets/sheet1.xml']);
  // Adds a row without a number whose cell is A3, and a row 4 that breaks off after 30 characters,
  // inside the type of its cell. The closing tags are gone as well.
  const broken = sheet.replace(
    '</sheetData></worksheet>',
    `<row><c r="A3"/></row>${row(4, 'broken').slice(0, 30)}`,
  );
  // There are no relationships for the workbook here, so its part can't lead to its sheets and is
  // written anew, with the names taken from the old one.
  const damaged = zipSync({
    'xl/worksheets/sheet1.xml': new TextEncoder().encode(broken),
    'xl/worksheets/sheet2.xml': parts['xl/worksheets/sheet2.xml']!,
    'xl/workbook.xml': parts['xl/workbook.xml']!,
  });
  const repaired = repairWorkbook(damaged.slice(0, -100));
  assert.ok(repaired);
  assert.deepEqual(sheetNames(repaired.bytes), ['Income', 'Costs']);
  const rows = new OfficePackage(repaired.bytes).xml('xl/worksheets/sheet1.xml').children[0]!.children;
  // The row without a number gets 3 from its cell A3. Row 4 was never closed, so it goes.
  assert.deepEqual(
    rows.map(({ attributes }) => attributes.r),
    ['1', '3'],
  );
  assert.match(repaired.removed.join('\n'), /Rows of the sheet “Income” may be missing/);
  // Where no worksheet can be found the answer is undefined, not an empty workbook that would look
  // like a success.
  assert.equal(repairWorkbook(new TextEncoder().encode('PK nothing')), undefined);
});

test('texts before the damage are kept; a damaged theme needs no repair', () => {
  // Nine characters of the second entry leave its tags open. One whole entry stays before it,
  // which is enough to keep the part; the cell names text 0, and 0 is less than the count of 1, so
  // no line about texts is due.
  const si = (text: string) => `<si><t>${text}</t></si>`;
  const damaged = sheetFile(
    { One: '<sheetData><row r="1"><c r="A1" t="s"><v>0</v></c></row></sheetData>' },
    {
      'xl/_rels/workbook.xml.rels': relationships({
        rId1: ['worksheet', 'worksheets/sheet1.xml'],
        rId2: ['sharedStrings', 'sharedStrings.xml'],
        rId3: ['theme', 'theme/theme1.xml'],
      }),
      'xl/theme/theme1.xml': '<theme><',
      'xl/sharedStrings.xml': `<sst>${si('kept')}${si('lost').slice(0, 9)}`,
    },
  );
  assert.ok(xlsxPackageDamaged(damaged));
  const repaired = repairWorkbook(damaged);
  // The broken theme is dropped and told. The cut texts are not, since a line about them comes
  // only when a cell names one that is gone.
  assert.deepEqual(repaired?.removed, ['Styles or designs are missing, so that it may look different.']);
  assert.equal(parseXlsx(repaired!.bytes).sheets[0]!.cells.at(1, 1)?.value, 'kept');

  // The same broken theme alone is no reason for a repair, because a theme isn't among the
  // essential parts.
  const sound = sheetFile({ One: '<sheetData/>' }, { 'xl/theme/theme1.xml': '<theme><' });
  assert.ok(!xlsxPackageDamaged(sound));
});

test('what lay behind the cut is missed: sheets by their names, and texts that cells name', () => {
  const cell = '<sheetData><row r="1"><c r="A1" t="s"><v>0</v></c></row></sheetData>';
  // The relationships name texts and a theme that have no parts here, as if they had lain behind
  // the cut.
  const whole = unzipSync(
    sheetFile(
      { One: cell, Two: '<sheetData/>' },
      {
        'xl/_rels/workbook.xml.rels': relationships({
          rId1: ['worksheet', 'worksheets/sheet1.xml'],
          rId2: ['worksheet', 'worksheets/sheet2.xml'],
          rId3: ['sharedStrings', 'sharedStrings.xml'],
          rId4: ['theme', 'theme/theme1.xml'],
        }),
      },
    ),
  );
  const cut = (...names: readonly string[]) => {
    const rest = Object.entries(whole).filter(([name]) => !names.includes(name));
    return repairWorkbook(zipSync(Object.fromEntries(rest)).slice(0, -100))!.removed.join('\n');
  };
  const second = 'xl/worksheets/sheet2.xml';
  // Sheets are told first, then texts, then other parts. The lost sheet has a line with its name,
  // so its part leaves the set of lost ones and isn't told twice.
  assert.match(cut(second), /“Two” are missing\.\nTexts of cells are missing\.\nStyles or designs/);
  // Without relationships no sheet can be matched to its name, but lost texts still show: the cell
  // names text 0, and with no stored texts 0 is already too large.
  assert.match(cut('xl/_rels/workbook.xml.rels'), /Texts of cells are missing/);
});

test('texts are found however their part is spelled, and a chart sheet without its chart is an empty sheet', () => {
  const file = sheetFile(
    { One: '<sheetData><row r="1"><c r="A1" t="s"><v>0</v></c></row></sheetData>', Chart: '<sheetData/>' },
    {
      'xl/_rels/workbook.xml.rels': relationships({
        rId1: ['worksheet', 'worksheets/sheet1.xml'],
        rId2: ['chartsheet', 'chartsheets/sheet1.xml'],
        rId3: ['sharedStrings', 'sharedstrings.xml'],
      }),
      'xl/chartsheets/sheet1.xml': '<chartsheet><drawing r:id="rId1"/></chartsheet>',
      'xl/chartsheets/_rels/sheet1.xml.rels': relationships({
        rId1: ['drawing', '../drawings/drawing1.xml'],
      }),
      'xl/sharedstrings.xml': '<sst><si><t>kept</t></si></sst>',
    },
  );
  const parts = unzipSync(file);
  const { 'xl/workbook.xml': _book, ...rest } = parts;
  // The second round lacks the workbook part, so a new one is written. It too has to link the
  // texts by the spelling that the file uses, or the cell would lose its value.
  for (const damaged of [parts, rest]) {
    const repaired = repairWorkbook(zipSync(damaged).slice(0, -30))!;
    assert.doesNotMatch(repaired.removed.join(), /Texts/);
    const { sheets } = parseXlsx(repaired.bytes);
    assert.equal(sheets[0]!.cells.at(1, 1)?.value, 'kept');
  }
  const { bytes } = repairWorkbook(zipSync(parts).slice(0, -30))!;
  assert.deepEqual(sheetNames(bytes), ['One', 'Chart']);
  // The link has to change its type along with its target. The prefix in the new name matters:
  // without it, chartsheets/sheet1.xml would overwrite the worksheet sheet1.xml.
  assert.match(
    strFromU8(unzipSync(bytes)['xl/_rels/workbook.xml.rels']!),
    /\/worksheet" Target="worksheets\/chart-sheet1/,
  );
});

test('sheets keep their names only where nothing can be mistaken', () => {
  const links = relationships({});
  const other = sheetFile(
    { One: '<sheetData/>', Two: '<sheetData/>' },
    { 'xl/_rels/workbook.xml.rels': links },
  );
  const parts = unzipSync(other);
  const { 'xl/worksheets/sheet1.xml': _gone, ...rest } = parts;
  // The first sheet is gone and no relationships tell which one is left, yet the second keeps its
  // own name and doesn't slip into the place of the first.
  assert.deepEqual(sheetNames(repairWorkbook(zipSync(rest))!.bytes), ['Two']);
  const renamed = new TextDecoder().decode(parts['xl/workbook.xml']).replace('rId2', 'rId7');
  const unsure = zipSync({ ...parts, 'xl/workbook.xml': new TextEncoder().encode(renamed) });
  // One id that no longer fits costs both sheets their names: numbered names are better than a
  // name over the wrong cells.
  assert.deepEqual(sheetNames(repairWorkbook(unsure)!.bytes), ['Sheet1', 'Sheet2']);
});

test('rows are placed by their cells', () => {
  // A row number is taken from cells only when all of them have a place and agree: A5 and C5 give
  // 5, while A5 with C6, a cell without a place, or no cells at all give nothing.
  const cases: [cells: string, row: number | undefined][] = [
    ['<c r="A5"/><c r="C5"><v>1</v></c>', 5],
    ['<c r="A5"/><c r="C6"/>', undefined],
    ['<c r="A5"/><c><v>1</v></c>', undefined],
    ['', undefined],
  ];
  for (const [cells, expected] of cases) assert.equal(rowFromCells('', cells), expected);
});

test('cells name no text that was cut off, and a PivotTable goes with its records', () => {
  const cell = (at: string, text: number) => `<c r="${at}" s="0" t="s"><v>${text}</v></c>`;
  const file = sheetFile(
    { One: `<sheetData><row r="1">${cell('A1', 0)}${cell('B1', 1)}</row></sheetData>` },
    {
      'xl/_rels/workbook.xml.rels': relationships({
        rId1: ['worksheet', 'worksheets/sheet1.xml'],
        rId2: ['sharedStrings', 'sharedStrings.xml'],
        rId3: ['pivotCacheDefinition', 'pivotCache/gone.xml'],
      }),
      'xl/sharedStrings.xml': '<sst count="2" uniqueCount="2"><si><t>kept</t></si>',
      'xl/worksheets/_rels/sheet1.xml.rels': relationships({
        rId1: ['pivotTable', '../pivotTables/pivotTable1.xml'],
      }),
      'xl/pivotTables/pivotTable1.xml': '<pivotTableDefinition cacheId="7"/>',
      'xl/pivotTables/_rels/pivotTable1.xml.rels': relationships({
        rId1: ['pivotCacheDefinition', '../pivotCache/gone.xml'],
      }),
    },
  );
  const parts = unzipSync(file);
  const book = strFromU8(parts['xl/workbook.xml']!);
  const caches = '<pivotCaches><pivotCache cacheId="7" r:id="rId3"/></pivotCaches></workbook>';
  // The workbook names the records too, by a link whose target isn't in the file. This entry has
  // to go along with the PivotTable.
  parts['xl/workbook.xml'] = strToU8(book.replace('</workbook>', caches));
  const repaired = repairWorkbook(zipSync(parts).slice(0, -22))!;
  // Lost texts must be looked for before cells are stripped of them. Afterwards no cell would name
  // text 1, and the loss would go untold.
  assert.match(repaired.removed.join(), /Texts of cells are missing.*PivotTables/);
  const left = unzipSync(repaired.bytes);
  // One text is left, so A1 with text 0 stays as it is. B1 names text 1 and loses its type and
  // value, but keeps its place and style.
  assert.match(
    strFromU8(left['xl/worksheets/sheet1.xml']!),
    /<c r="A1" s="0" t="s"><v>0.*<c r="B1" s="0"><\/c>/,
  );
  // The pattern also matches the element around the entries, so an empty list mustn't stay behind
  // either.
  assert.doesNotMatch(strFromU8(left['xl/workbook.xml']!), /pivotCache/);
  assert.deepEqual(
    Object.keys(left).filter(name => /pivot/.test(name)),
    [],
  );
});

test('a damaged part has a sound beginning, or other programs would read none of it', () => {
  // Stored without compression, so that the XML stands readable in the zip and a single character
  // can be changed in place.
  const file = zipSync(unzipSync(workbook), { level: 0 });
  const damaged = file.slice();
  const at = Buffer.from(file).indexOf('<worksheet');
  const head = Buffer.from(file).lastIndexOf('standalone', at);
  // Flipping the lowest bit turns the s of standalone into an r, which spoils the XML declaration
  // and the part's checksum but no cell.
  damaged[head]! ^= 1;
  const sheet = unzipSync(repairWorkbook(damaged.slice(0, -22))!.bytes)['xl/worksheets/sheet1.xml']!;
  assert.match(strFromU8(sheet), /^<\?xml version="1.0" encoding="UTF-8" standalone="yes"\?>\s*<worksheet/);
});

test('cells that damage put out of their order are left out, and numbers that are none', () => {
  const cell = (place: string, text: string) => `<c r="${place}" s="1"><v>${text}</v></c>`;
  // Number keys of an object are listed in ascending order, so the rows come out sorted however
  // they were put in.
  const sheet = (rows: Record<number, string>) =>
    Object.entries(rows)
      .map(([number, inner]) => `<row r="${number}">${inner}</row>`)
      .join('');
  const sound = {
    1: cell('A1', '1') + cell('B1', '1E-05') + cell('C1', '3'),
    2: '',
    3: `<c r="B3" t="str"><f>A1</f><v>x</v></c>${cell('C3', '2')}`,
  };
  const unplaced = '<row><c><v>1</v></c></row><row/><row><c><v>2</v></c></row>';
  // Sound input comes back unchanged, including what might look wrong: a number with an exponent,
  // a formula's text that is no number, an empty row, and rows and cells without places.
  for (const whole of [sheet(sound), unplaced]) assert.equal(withSoundCells(whole), whole);
  const damaged = sheet(sound)
    .replace('<v>1E', '<v>v>1E')
    .replace('r="C3"', 'r="A3"')
    .replace('row r="1"', 'row r="9"');
  // The value of B1 is no number any more, so it goes and the styled cell stays. In row 3, B3 now
  // stands before A3 and is the one left out. The row marked 9 is again 1, as its cells say.
  assert.equal(
    withSoundCells(damaged),
    sheet({ ...sound, 1: `${cell('A1', '1')}<c r="B1" s="1"></c>${cell('C1', '3')}`, 3: cell('A3', '2') }),
  );
});

test('formulas go on reading the second of two workbooks when the part of the first is lost', () => {
  const file = sheetFile(
    { One: '<sheetData><row r="1"><c r="A1"><f>[2]Plan!A1</f><v>7</v></c></row></sheetData>' },
    {
      'xl/_rels/workbook.xml.rels': relationships({
        rId1: ['worksheet', 'worksheets/sheet1.xml'],
        rId2: ['externalLink', 'externalLinks/externalLink1.xml'],
        rId3: ['externalLink', 'externalLinks/externalLink2.xml'],
      }),
      'xl/externalLinks/externalLink2.xml': '<externalLink/>',
    },
  );
  const parts = unzipSync(file);
  // Formulas name other workbooks by their place in this list, so [2] means the second entry. If
  // the first were dropped with its part, [2] would lead nowhere.
  const listed = '<externalReferences><externalReference r:id="rId2"/><externalReference r:id="rId3"/>';
  const book = strFromU8(parts['xl/workbook.xml']!);
  parts['xl/workbook.xml'] = strToU8(
    book.replace('</workbook>', `${listed}</externalReferences></workbook>`),
  );
  const repaired = repairWorkbook(zipSync(parts).slice(0, -22))!;
  assert.match(repaired.removed.join(), /links to other files/);
  const left = new OfficePackage(repaired.bytes);
  assert.ok(strFromU8(left.bytes('xl/workbook.xml')).includes(listed));
  // The lost part is replaced by one that has its own link to an outside file, so the first entry
  // still leads somewhere.
  assert.match(
    strFromU8(left.bytes('xl/externalLinks/_rels/externalLink1.xml.rels')),
    /TargetMode="External"/,
  );
});

test('half a damaged sheet is better than none, and what it leads to leaves no loose ends', () => {
  const links =
    '<drawing r:id="rId1"/><tableParts count="2"><tablePart r:id="rId2"/><tablePart r:id="rId3"/></tableParts>';
  // The factor and 3001 share no divisor, so all 3000 texts differ. That keeps the compressed
  // sheet long enough for damage 8000 bytes in to fall inside it.
  const rows = Array.from({ length: 3000 }, (_, index) => row(index + 1, `text ${(index * 7919) % 3001}`));
  const file = sheetFile(
    { One: `<sheetData>${rows.join('')}</sheetData>`, Two: `<sheetData/>${links}` },
    {
      'xl/worksheets/_rels/sheet2.xml.rels': relationships({
        rId1: ['drawing', '../drawings/drawing1.xml'],
        rId2: ['table', '../tables/table1.xml'],
        rId3: ['table', '../tables/table2.xml'],
      }),
      'xl/tables/table2.xml': '<table/>',
    },
  );
  const damaged = file.slice();
  const from = Buffer.from(file).indexOf('xl/worksheets/sheet1.xml') + 8000;
  damaged.fill(0, from, from + 512);
  const repaired = repairWorkbook(damaged);
  const book = parseXlsx(repaired!.bytes);
  assert.deepEqual(
    book.sheets.map(({ name }) => name),
    ['One', 'Two'],
  );
  // Row 900 has index 899, and 899 times 7919 leaves 809 when divided by 3001, so its text is
  // “text 809”.
  assert.equal(book.sheets[0]!.cells.at(900, 1)?.value, `text ${(899 * 7919) % 3001}`);
  assert.match(
    repaired!.removed.join(),
    /Rows of the sheet “One”.*Some values may be wrong.*Missing: drawings, tables\./,
  );
  const second = strFromU8(unzipSync(repaired!.bytes)['xl/worksheets/sheet2.xml']!);
  // The drawing and the first table have no parts, so what names them goes. The count of 2 would
  // now be wrong and is taken out, which leaves the space in the tag.
  assert.match(second, /<sheetData\/><tableParts ><tablePart r:id="rId3"\/><\/tableParts>/);
});

test('what names a lost picture, file or list of records stays fit for other programs', () => {
  const picture = (id: string) => `<rel r:id="${id}"/>`;
  const image = (name: string) => ['image', `../media/${name}.png`] as const;
  const pivot = '<pivotSelection r:id="rId9"><pivotArea/></pivotSelection>';
  const file = sheetFile(
    { One: `<sheetViews><sheetView workbookViewId="0">${pivot}</sheetView></sheetViews><sheetData/>` },
    {
      'xl/richData/richValueRel.xml': `<richValueRels>${['a', 'b', 'c'].map(picture).join('')}</richValueRels>`,
      'xl/richData/_rels/richValueRel.xml.rels': relationships({
        a: image('one'),
        b: image('two'),
        c: image('three'),
      }),
      'xl/media/one.png': 'one',
      'xl/media/three.png': 'three',
      'xl/theme/theme1.xml':
        '<a:theme xmlns:a="a" xmlns:r="r"><a:blipFill><a:blip r:embed="rId1"/></a:blipFill></a:theme>',
    },
  );
  const { bytes, removed } = repairWorkbook(file.slice(0, -22))!;
  const parts = unzipSync(bytes);
  const textOf = (part: string) => strFromU8(parts[part]!);
  // Cells name pictures by their place in the list, so the lost second one gets the empty picture,
  // and the third stays third.
  assert.deepEqual(
    Array.from(
      textOf('xl/richData/_rels/richValueRel.xml.rels').matchAll(/Target="([^"]*)"/g),
      ([, target]) => target,
    ),
    ['/xl/media/one.png', '/xl/media/lost.png', '/xl/media/three.png'],
  );
  assert.ok(parts['xl/media/lost.png']);
  // The sheet has no relationships at all, so rId9 leads nowhere and the whole selection goes,
  // with what it holds. The same is true of rId1 in the theme, where only the reference has to go.
  assert.doesNotMatch(textOf('xl/worksheets/sheet1.xml'), /pivotSelection/);
  assert.doesNotMatch(textOf('xl/theme/theme1.xml'), /rId1/);
  assert.match(removed.join(), /Missing: pictures/);
});
