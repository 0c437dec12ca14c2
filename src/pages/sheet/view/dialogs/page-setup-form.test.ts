/*
 * Checks the page setup form in both directions without drawing a dialog: from a stored setup to
 * the fields that ask for it, and from changed answers back to an edit. One small workbook is
 * parsed when the module loads, and both tests share the setup read from it. Neither test changes
 * it, so their order doesn't matter.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type FormValues, readValue, shownValue } from '#pages/shared/dialogs/forms/form.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { readPageSetup } from '#xlsx/print/page-setup.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { changedSetup, pageSetupTabs } from './page-setup-form.ts';

/**
 * The expected edits below depend on this markup: it has a first page number, no fit to pages, and
 * two blanks after `Plan`.
 */
const stored =
  '<sheetData/><pageMargins left="0.7" right="0.7" top="1" bottom="1" header="0.3" footer="0.3"/><pageSetup paperSize="77" useFirstPageNumber="1" firstPageNumber="4"/><headerFooter><oddHeader>&amp;LPlan  &amp;C&amp;A</oddHeader><oddFooter>Page &amp;P</oddFooter></headerFooter>';
const book = parseXlsx(sheetFile({ Plan: stored }));
const asked = {
  setup: readPageSetup(book, book.sheets[0]),
  sheet: 'Plan',
  file: 'plan.xlsx',
  areas: '',
  repeatedRows: '',
  repeatedColumns: '',
};
const fields = pageSetupTabs(asked).flatMap(({ groups }) => groups.flatMap(group => [...group.fields]));

test('every field can be agreed to as it stands, and has a name of its own', () => {
  assert.equal(new Set(fields.map(({ id }) => id)).size, fields.length);
  for (const field of fields) {
    const text = shownValue(field);
    assert.notEqual(readValue(field, text), undefined, field.id);
    // A choice must list its own current value. For a paper that isn't a usual one, this holds
    // only because `paperFields` adds an entry for it.
    if (field.kind === 'choice')
      assert.ok(
        field.choices.some(({ value }) => value === text),
        field.id,
      );
  }
});

test('the edit holds what was changed, and nothing else', () => {
  // Answers for margins are in points and edits in inches, so 36 becomes 0.5. `wide: 2` alone
  // gives a height of 1, the default where nothing is stored.
  const cases: readonly (readonly [FormValues, object])[] = [
    [
      { top: 36, notes: 'atEnd' },
      { margins: { top: 0.5 }, notes: 'atEnd' },
    ],
    [{ wide: 2, scaling: 'fit' }, { fit: { width: 2, height: 1 } }],
    [{ scale: 80 }, { fit: null, scale: 80 }],
    [{ countsOn: true }, { firstPageNumber: null }],
    [{ firstPageNumber: 1 }, { firstPageNumber: 1 }],
    [{ oddFooter: '&C&F' }, { headerFooter: { oddFooter: '&C&F' } }],
    // The part that nobody touched keeps its blanks.
    [{ 'oddHeader.right': 'Page &[Page]' }, { headerFooter: { oddHeader: '&LPlan  &C&A&RPage &P' } }],
    [
      { differentFirst: true, firstHeader: 'custom', 'firstHeader.left': 'Title' },
      { headerFooter: { firstHeader: '&LTitle', differentFirst: true } },
    ],
  ];
  // The comparison is strict, so a key too many in the edit fails as surely as a missing one.
  for (const [changed, edit] of cases) assert.deepEqual(changedSetup(asked, changed), edit);
});
