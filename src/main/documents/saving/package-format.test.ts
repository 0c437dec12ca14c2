/*
 * Builds small workbooks in memory and checks what is left of their macros once asFormat has
 * fitted them to another extension. Both tests ask losesMacros first and then convert the same
 * bytes, so prediction and conversion can't drift apart unnoticed. The first has a macro sheet, a
 * VBA part and names; the second has only a name that calls a macro function, where the main
 * part's content type decides.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { OfficePackage } from '#core/package/office-package.ts';
import { contentTypes, relationships, sheetFile, sheetNamespaces } from '#test-support/office-file.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { asFormat, losesMacros } from './package-format.ts';

test('a workbook saved without macros keeps none of them in parts, names or types', async () => {
  // Auto_Open points into the macro sheet and Color calls a macro function, so both must go; Rate
  // points at an ordinary cell and must survive.
  const names =
    '<definedName name="Auto_Open">Macros!$A$1</definedName><definedName name="Color">GET.CELL(38,One!A1)</definedName><definedName name="Rate">One!$B$1</definedName>';
  // The Default for bin can go only because no part ends in .bin once vbaProject.bin is taken out.
  const types = contentTypes({
    'xl/workbook.xml': 'spreadsheetml.sheet.main',
    'xl/worksheets/sheet1.xml': 'spreadsheetml.worksheet',
  }).replace(
    '</Types>',
    '<Default Extension="bin" ContentType="application/vnd.ms-office.vbaProject"/></Types>',
  );
  const bytes = sheetFile(
    { One: '<sheetData><row r="1"><c r="A1"><f>Macros!A1+1</f><v>3</v></c></row></sheetData>' },
    {
      '[Content_Types].xml': types.replace(
        'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet.main+xml',
        'application/vnd.ms-excel.sheet.macroEnabled.main+xml',
      ),
      'xl/workbook.xml': `<workbook ${sheetNamespaces}><sheets><sheet name="One" sheetId="1" r:id="rId1"/><sheet name="Macros" sheetId="2" r:id="rId2"/></sheets><definedNames>${names}</definedNames></workbook>`,
      'xl/_rels/workbook.xml.rels': relationships({
        rId1: ['worksheet', 'worksheets/sheet1.xml'],
        rId2: ['xlMacrosheet', 'macrosheets/sheet1.xml'],
        rId3: ['vbaProject', 'vbaProject.bin'],
      }),
      'xl/macrosheets/sheet1.xml': `<xm:macrosheet xmlns:xm="urn:xm" ${sheetNamespaces}><sheetData/></xm:macrosheet>`,
      'xl/vbaProject.bin': 'macros',
    },
  );
  assert.deepEqual([losesMacros(bytes, 'xlsx'), losesMacros(bytes, 'xlsm')], [true, false]);
  // Strict equality on bytes asks for the very same object: a package that already fits must not
  // be packed anew.
  assert.equal(await asFormat(bytes, 'xlsm'), bytes);
  const saved = await asFormat(bytes, 'xlsx');
  const { otherSheets, names: kept, sheets } = parseXlsx(saved);
  assert.deepEqual([otherSheets, kept.map(({ name }) => name)], [[], ['Rate']]);
  // The cell outlives the sheet that it refers to: Macros!A1+1 turns into #REF!+1.
  assert.equal(sheets[0].cells.at(1, 1)?.formula, '#REF!+1');
  const packed = new OfficePackage(saved);
  assert.doesNotMatch(packed.partNames().join(), /macro|vba/i);
  assert.doesNotMatch(new TextDecoder().decode(packed.partPeek('[Content_Types].xml')), /macro|vba/i);
});

test('a name that calls macro functions is given up with the format that holds macros, and else stays', async () => {
  const names =
    '<definedName name="Color">GET.CELL(38,One!A1)</definedName><definedName name="Two">2</definedName>';
  const workbook = (kind: string) => {
    const types = contentTypes({
      'xl/workbook.xml': 'spreadsheetml.sheet.main',
      'xl/worksheets/sheet1.xml': 'spreadsheetml.worksheet',
    });
    return sheetFile(
      { One: '<sheetData/>' },
      {
        '[Content_Types].xml': types.replace(
          'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet.main+xml',
          kind,
        ),
        'xl/workbook.xml': `<workbook ${sheetNamespaces}><sheets><sheet name="One" sheetId="1" r:id="rId1"/></sheets><definedNames>${names}</definedNames></workbook>`,
      },
    );
  };
  const withMacros = workbook('application/vnd.ms-excel.sheet.macroEnabled.main+xml');
  // With no macro sheet or VBA part here, the true rests on the macro-enabled type together with
  // the name Color.
  assert.deepEqual([losesMacros(withMacros, 'xlsx'), losesMacros(withMacros, 'xlsm')], [true, false]);
  assert.deepEqual(
    parseXlsx(await asFormat(withMacros, 'xlsx')).names.map(({ name }) => name),
    ['Two'],
  );
  const without = workbook('application/vnd.openxmlformats-officedocument.spreadsheetml.sheet.main+xml');
  assert.equal(losesMacros(without, 'xlsx'), false);
  // The same names under a type without macros lose nothing, so the input comes back as it was,
  // Color included.
  assert.equal(await asFormat(without, 'xlsx'), without);
});
