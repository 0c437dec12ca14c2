/*
 * Runs the ahead-of-time inflation on a workbook of two equal sheets, with the codecs of the
 * device in place of those set before, and looks at which sheet has bytes pending afterwards.
 * Codecs and workers are shared by the whole process, so they are put back at the end.
 */
import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { codecs, setCodecs } from '#core/bytes/codecs.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { setStreamWorkers } from '#core/stream-workers/pool.ts';
import { registerNativeCodecs } from '#main/device/native-codecs.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { inflatePartsAhead } from './inflate-parts-ahead.ts';

/**
 * Taken before the test registers other codecs, so that `after` can restore these.
 */
const library = codecs();
after(() => {
  setCodecs(library);
  setStreamWorkers(undefined);
});

test('the sheet in front is inflated ahead, the others wait until they are shown', async () => {
  registerNativeCodecs();
  const rows = Array.from(
    { length: 40_000 },
    (_, at) => `<row r="${at + 1}"><c><v>${(at * 7919) % 9973}</v></c></row>`,
  );
  const data = `<sheetData>${rows.join('')}</sheetData>`;
  // Each sheet is about 1.5 MB of XML, far below the 12 MiB from which a sheet counts as large and
  // would not be inflated ahead.
  const source = new OfficePackage(sheetFile({ One: data, Two: data }));
  await inflatePartsAhead(source);
  const [one, two] = ['xl/worksheets/sheet1.xml', 'xl/worksheets/sheet2.xml'].map(part =>
    source.partPending(part),
  );
  // The call before settles with the shared texts, not with the sheet, so the rest of the sheet
  // has to be awaited here.
  await one!.whole;
  assert.equal(one!.head.length, one!.size);
  assert.equal(two, undefined);
  await inflatePartsAhead(new OfficePackage(sheetFile({})));
});
