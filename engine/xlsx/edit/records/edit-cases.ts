// An edit of each kind on a small list, for the tests that run them all.

import { readDocumentProperties } from '#core/document-properties/package-properties.ts';
import { formControls } from '#xlsx/drawings/controls/read-controls.ts';
import { factsOfDiagram } from '#xlsx/edit/objects/diagrams/edit-diagram.ts';
import { namedObjects } from '#xlsx/edit/objects/object-named.ts';
import { customViews } from '#xlsx/edit/views/custom-views.ts';
import { recommendsReadOnly } from '#xlsx/edit/workbook/read-only.ts';
import { sheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { position } from '#xlsx/model/address.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { noteShapes } from '#xlsx/read/note-shapes.ts';
import { sheetNotes } from '#xlsx/read/notes.ts';
import { showsObjects } from '#xlsx/read/shown-objects.ts';
import { namedStyles } from '#xlsx/read/styles/named-styles.ts';
import { validationAt } from '#xlsx/validation/stored-rules.ts';
import { analysisCases } from './analysis-cases.ts';
import type { Case, Op } from './edit-case.ts';
import type { SheetEditRecord } from './edit-kinds.ts';

/**
 * The counts add up to 17.25 and the doubles to 34.5, totals many cases below rely on. Pear occurs
 * twice, with equal rows, for grouping, filtering and removing duplicates.
 */
export const list: SheetEditRecord = {
  op: 'set_cells',
  at: 'A1',
  values: [
    ['Name', 'Count', 'Double'],
    ['pear', 5, '=B2*2'],
    ['apple', 7.25, '=B3*2'],
    ['pear', 5, '=B4*2'],
  ],
};
/** A picture of one dot. */
const pixel = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAQAAAC1HAwCAAAAC0lEQVR42mP8/x8AAwMCAO+ip1sAAAAASUVORK5CYII=';

/**
 * Looks on the first sheet. `undefined` where no cell is stored, so callers use optional chaining.
 */
const styleAt = (book: Workbook, at: string) => {
  const { row, column } = position(at);
  return book.sheets[0]!.cells.at(row, column)?.style;
};
/**
 * The names in tab order, so one comparison checks both which sheets exist and where they stand.
 */
const names = (book: Workbook) => book.sheets.map(({ name }) => name).join();
const one = ({ sheets: [sheet] }: Workbook) => sheet!;

/**
 * The drawing's markup as text. Patterns matched against it depend on the order of elements and
 * attributes. If there is no such part, decoding `undefined` gives an empty string, and the
 * patterns simply don't match.
 */
const drawingOf = ({ package: source }: Workbook) =>
  new TextDecoder().decode(source.partPeek('xl/drawings/drawing1.xml'));

/**
 * Reading controls needs the sheet's geometry to place them. The first one is enough, as no case
 * below makes two.
 */
const controlOf = (book: Workbook) => {
  const places = { geometry: sheetGeometry(one(book), 7), pointsPerUnit: 0.75 };
  return formControls(book, one(book), places)[0];
};

/**
 * The chart part numbered 1, which is the first chart a case inserts.
 */
const chartOf = ({ package: source }: Workbook) =>
  new TextDecoder().decode(source.partPeek('xl/charts/chart1.xml'));

/**
 * Accepts `undefined` for a part that isn't there and then returns an empty string.
 */
const textOf = (bytes: Uint8Array | undefined) => new TextDecoder().decode(bytes);

/**
 * The table's own part, for settings that can't be seen in cells, such as its alternative text.
 */
const tableOf = ({ package: source }: Workbook) =>
  new TextDecoder().decode(source.partPeek('xl/tables/table1.xml'));
/**
 * Shows where a PivotTable gets its data, which has to follow when tables are converted or names
 * renamed.
 */
const pivotDataOf = ({ package: source }: Workbook) =>
  textOf(source.partPeek('xl/pivotCache/pivotCacheDefinition1.xml'));
/**
 * Covers the whole list, header included. Its name appears in the structured references that cases
 * below expect.
 */
const fruit: SheetEditRecord = { op: 'create_table', at: 'A1:C4', name: 'Fruit' };

/**
 * An arrangement with just the sum of Count. Cases spread it and override single areas, so the
 * spread has to come first.
 */
const counted = { rows: [], columns: [], filters: [], values: [{ field: 'Count' }] };

/**
 * Name outside and Double inside give E4 apple, E5 14.5, E6 pear, E7 10 and the grand total in row
 * 8. `as const satisfies` checks the record and keeps its literal `op`, so cases can spread it
 * with another source.
 */
const pivoted = {
  op: 'create_pivot',
  at: 'E3',
  source: 'A1:C4',
  fields: { ...counted, rows: ['Name', 'Double'] },
} as const satisfies SheetEditRecord;

/**
 * Notes and threaded comments come in one map, keyed by row and column: `2,2` is B2.
 */
const notes = (book: Workbook) => sheetNotes(book, one(book));
/**
 * The first entry at B2, which is the note itself or the comment that began the thread.
 */
const noteOf = (book: Workbook) => notes(book).get('2,2')?.entries[0];
/**
 * A plain note, to be kept apart from the threaded comment below; converting one into the other is
 * a case of its own.
 */
const note: SheetEditRecord = { op: 'add_note', at: 'B2', text: 'five', author: 'Ann' };
/**
 * The id is given here so that later edits of the same case can refer to it.
 */
const comment: SheetEditRecord = { op: 'add_comment', at: 'B2', text: 'why 5?', author: 'Ann', id: '{A}' };

/** A kind that isn't here doesn't compile. */
export const editCases: { readonly [Name in Op]: Case<Name> | readonly Case<Name>[] } = {
  ...analysisCases,
  set_cells: {
    edit: { sheet: 'two', at: 'B2:C3', values: [['Q1', 12], ['=B2&C2', null, true], [''], ['1/31/2026']] },
    // Rows of unequal length spread from B2, beyond the C3 that was named. B3 joins "Q1" and 12
    // into "Q112", the null leaves out C3 so that `true` lands in D3, and the date in B5 becomes
    // serial number 46053. The sheet is found although "two" is written in lower case.
    holds: ({ sheets }) => {
      const { cells } = sheets[1]!;
      return cells.valueAt(3, 2) === 'Q112' && cells.valueAt(3, 4) === true && cells.valueAt(5, 2) === 46053;
    },
  },
  add_note: {
    edit: { at: 'B2', text: 'Ann:\nwhy 5?', author: 'Ann' },
    // The author's name at the start of the text is part of it and must neither be cut off nor
    // doubled.
    holds: book => noteOf(book)?.text === 'Ann:\nwhy 5?' && noteOf(book)?.author === 'Ann',
  },
  change_note: {
    after: [note],
    edit: { at: 'B2', text: 'six' },
    // Reads the text through the same reader as the other cases, so the note must still be found
    // at B2 after the change.
    holds: book => noteOf(book)?.text === 'six',
  },
  delete_notes: {
    after: [note],
    edit: { at: 'A1:C9', what: 'all' },
    // When the last note goes, its comment and drawing parts have to leave the package as well,
    // not just their contents.
    holds: ({ package: source }) => !source.partNames().some(name => /comments|vml/i.test(name)),
  },
  show_notes: {
    after: [note],
    edit: { at: 'B2', shown: true },
    // Whether a note stays visible is kept with its shape, not with its text, so the shapes are
    // read here.
    holds: book => noteShapes(book.package, one(book)).get('2,2')?.shown,
  },
  place_note: {
    after: [note],
    edit: { at: 'B2', box: { x: 64, y: 40, width: 128, height: 80 } },
    holds: book => noteShapes(book.package, one(book)).get('2,2')?.edges?.right.line === 4,
  },
  add_comment: [
    {
      edit: { at: 'B2', text: 'why 5?', author: 'Ann' },
      // The edit gives no date, so adding the comment must supply one.
      holds: book => noteOf(book)?.author === 'Ann' && noteOf(book)?.date !== undefined,
    },
    {
      after: [comment],
      edit: { at: 'B2', text: 'so', author: 'Bo' },
      // A comment on a cell that already has a thread joins it as the next entry instead of
      // starting another.
      holds: book => notes(book).get('2,2')?.entries[1]?.author === 'Bo',
    },
  ],
  answer_comment: {
    after: [comment],
    edit: { comment: '{A}', text: 'so' },
    // Entry 0 is the comment itself, so the answer is entry 1.
    holds: book => notes(book).get('2,2')?.entries[1]?.text === 'so',
  },
  change_comment: {
    after: [comment],
    edit: { comment: '{A}', text: 'why not?' },
    // The comment is found by its id; the edit names no cell.
    holds: book => noteOf(book)?.text === 'why not?',
  },
  resolve_comment: {
    after: [comment],
    edit: { comment: '{A}', done: true },
    // `done` belongs to the thread as a whole, not to one of its entries.
    holds: book => notes(book).get('2,2')?.done,
  },
  delete_comments: {
    after: [comment, { op: 'answer_comment', comment: '{A}', text: 'so' }],
    edit: { comments: ['{A}'] },
    // Only the first comment is named, but its answer goes with it, so no thread is left at all.
    holds: book => notes(book).size === 0,
  },
  notes_to_comments: { after: [note], edit: {}, holds: book => notes(book).get('2,2')?.threaded },
  insert_shape: {
    edit: { at: 'B2:C4', preset: 'ellipse' },
    // Looks for the preset in the drawing's markup, since a shape leaves no trace in cells.
    holds: book => /prst="ellipse"/.test(drawingOf(book)),
  },
  insert_picture: {
    edit: { at: 'B2', data: pixel, height: 30, altText: 'Our logo' },
    // The `s` flag lets the pattern run across line breaks from the description to the image,
    // which is referred to by a relationship id.
    holds: book => /descr="Our logo".*<a:blip [^>]*r:embed="rId/s.test(drawingOf(book)),
  },
  insert_smartart: {
    edit: { at: 'B2:F12', layout: 'chart', items: [{ level: 0, text: 'Ann' }] },
    // The drawing holds just a reference to the diagram's data, so a numbered relationship is what
    // proves the link.
    holds: book => /<dgm:relIds [^>]*r:dm="rId\d+"/.test(drawingOf(book)),
  },
  edit_smartart: {
    after: [{ op: 'insert_smartart', at: 'B2:F12', layout: 'list' }],
    edit: { diagram: 'Diagram 1', change: { do: 'items', items: [{ level: 0, text: 'Bob' }] } },
    // The new items replace those the layout started with, so Bob has to be the first.
    holds: book => factsOfDiagram(book, book.sheets[0]!, '2')?.items[0]?.text === 'Bob',
  },
  format_object: {
    after: [{ op: 'insert_shape', at: 'B2:C4', preset: 'rect' }],
    edit: {
      object: 'Shape 1',
      change: { outline: { color: 'theme:accent2', dashStyle: 'dash' } },
      font: { bold: true },
      textOutline: { color: '#FF0000' },
      locked: false,
      printed: false,
    },
    // One pattern checks the changes in the order they stand in the markup: outline color and
    // dash, bold text with its own outline, then the two flags on the anchor. The text outline was
    // given no width, and 12700 units are one point.
    holds: book =>
      /"accent2"\/><\/a:solidFill><a:prstDash val="dash"\/>.*<a:endParaRPr [^>]*b="1"><a:ln w="12700">.*<\/a:endParaRPr>.*<xdr:clientData fLocksWithSheet="0" fPrintsWithSheet="0"\/>/.test(
        drawingOf(book),
      ),
  },
  link_object: {
    after: [{ op: 'insert_shape', at: 'B2:C4', preset: 'rect' }],
    edit: { object: 'Shape 1', address: 'https://example.com/' },
    // The drawing refers to the address by relationship id and doesn't contain it.
    holds: book => /<a:hlinkClick r:id="rId\d+"\/>/.test(drawingOf(book)),
  },
  set_object_text: {
    after: [{ op: 'insert_shape', at: 'B2:C4', preset: 'rect' }],
    edit: { object: 'Shape 1', text: '=B3' },
    // A text that begins with an equals sign links the shape to a cell. The reference is made
    // absolute, and the value at that time, 7.25, is stored as the text to show.
    holds: book => /textlink="\$B\$3".*type="TxLink".*<a:t>7\.25</s.test(drawingOf(book)),
  },
  insert_control: {
    edit: { at: 'B2:C3', type: 'CheckBox' },
    // The edit gives no label, so the control gets a numbered one, the same name that
    // `set_control` uses below.
    holds: book => controlOf(book)?.label[0]?.text === 'Check Box 1',
  },
  set_control: [
    {
      after: [{ op: 'insert_control', at: 'D1', type: 'Drop' }],
      edit: { control: 'Drop Down 1', change: { fmlaRange: 'A2:A4', fmlaLink: '=E1', sel: 2 } },
      cells: { E1: 2 },
      // The list's range is stored as an absolute reference. Choosing the second entry also writes
      // 2 to the linked cell E1.
      holds: book => controlOf(book)?.properties.fmlaRange === '$A$2:$A$4',
    },
    {
      after: [{ op: 'insert_control', at: 'D1', type: 'CheckBox' }],
      edit: { control: 'Check Box 1', change: { fmlaLink: 'Two!E1', checked: 'Mixed' } },
      // A mixed check box is neither true nor false, so the linked cell gets an error value. The
      // link leads to the other sheet, which must be written as well.
      holds: ({ sheets }) => sheets[1]!.cells.get('E1')?.valueType === 'e',
    },
  ],
  insert_chart: [
    {
      edit: { at: 'A1:B4', form: 'column' },
      // The series keeps both the full reference, sheet name included, and a copy of the values,
      // here found by 7.25.
      holds: book => /<c:f>'One'!\$B\$2:\$B\$4<\/c:f>.*<c:v>7\.25</.test(chartOf(book)),
    },
    {
      after: [{ op: 'insert_chart', at: 'A1:B4', form: 'column' }],
      edit: { at: 'One!A1:A4,One!B1:B4', form: 'pie' },
      holds: book => {
        const [first, second] = namedObjects(book, one(book)).map(({ box }) => box);
        // With the same place for both, the second chart has to move: same left edge, and a top
        // below the first one's bottom.
        return second!.x === first!.x && second!.y > first!.y + first!.height;
      },
    },
    {
      after: [{ op: 'format_cells', at: 'B2:B4', numberFormat: '0.0%' }],
      edit: { at: 'A1:B4', form: 'column' },
      // The axis takes its number format from the cells and stays linked to them.
      holds: book => /<c:valAx>.*<c:numFmt formatCode="0.0%" sourceLinked="1"/s.test(chartOf(book)),
    },
    {
      after: [
        {
          op: 'set_cells',
          at: 'E1',
          values: [
            ['Year', 'Sales'],
            [2024, 5],
            [2025, 7],
          ],
        },
      ],
      edit: { at: 'E1:F3', form: 'line' },
      // The years are numbers, yet they have to become the categories and not a second series. The
      // negative lookahead makes sure that the header E1 is referred to nowhere in the chart.
      holds: book => /^(?!.*\$E\$1).*<c:cat>.*\$E\$2:\$E\$3/s.test(chartOf(book)),
    },
    {
      edit: { at: 'A1:B4', form: 'column', title: 'Fruit', to: 'Two!B2:F12' },
      // `to` places the chart on the second sheet, while its data still comes from the first.
      holds: book => /<a:t>Fruit</.test(chartOf(book)) && namedObjects(book, book.sheets[1]!).length === 1,
    },
  ],
  move_object: {
    after: [{ op: 'insert_shape', at: 'B2:C4', preset: 'rect' }],
    edit: { object: 'Shape 1', to: 'D6:E7' },
    // Columns and rows count from zero in an anchor, so D6 is column 3 and row 5.
    holds: book => /<xdr:from><xdr:col>3<.*<xdr:row>5</.test(drawingOf(book)),
  },
  freeze_panes: {
    edit: { rows: 1, columns: 1 },
    // The frozen lines are part of the sheet's view, which is why this case is marked as one.
    holds: book => one(book).view.frozen?.rows === 1,
    isView: true,
  },
  edit_chart: {
    after: [{ op: 'insert_chart', at: 'A1:C4', form: 'column' }],
    edit: { chart: 'Chart 1', change: { form: 'bar', elements: { legend: null, title: { text: 'Fruit' } } } },
    // A horizontal bar chart differs from a column chart by its direction. The title stands before
    // the plot in the markup, hence the order in the pattern.
    holds: book => /<a:t>Fruit<.*<c:barDir val="bar"\/>/.test(chartOf(book)),
  },
  set_validation: {
    edit: { at: 'B2:B4', type: 'list', first: '5, 7.25', prompt: { title: 'Count', text: 'How\nmany?' } },
    holds: book => {
      const rule = validationAt(book, one(book), 3, 2);
      // A typed list is stored as one quoted text without the space after the comma. The rule is
      // looked up at B3, inside the range, and the line break in the prompt has to survive.
      return rule?.formula1 === '"5,7.25"' && rule.prompt?.text === 'How\nmany?';
    },
  },
  clear_validation: {
    after: [{ op: 'set_validation', at: 'A1:C3', type: 'decimal', operator: 'lessThan', first: '=D1' }],
    edit: { at: 'B2' },
    // Clearing B2 cuts a hole into the rule for A1:C3, so its neighbor C2 must still have it.
    holds: book => !validationAt(book, one(book), 2, 2) && validationAt(book, one(book), 2, 3),
  },
  create_pivot: {
    edit: { at: 'E3', source: 'A1:C4', fields: { ...counted, rows: ['Name'] } },
    cells: { E4: 'apple', F4: 7.25, E5: 'pear', F5: 10, F6: 17.25 },
  },
  arrange_pivot: [
    {
      after: [{ op: 'create_pivot', at: 'E3', source: 'A1:C4', fields: { ...counted, rows: ['Name'] } }],
      edit: {
        at: 'E3',
        ...counted,
        rows: ['Count'],
        columns: ['Name'],
        values: [{ field: 'Double', summary: 'max' }],
      },
      cells: { E3: 'Max of Double', F4: 'apple', G5: 10, F6: 14.5, H7: 14.5 },
    },
    {
      after: [
        {
          op: 'create_pivot',
          at: 'E3',
          source: 'A1:C4',
          fields: { ...counted, rows: ['Name'], values: [{ field: 'Count', name: 'Summe von Count' }] },
        },
      ],
      edit: { at: 'E3', ...counted, rows: ['Double'], values: [{ field: 'Count' }] },
      cells: { F3: 'Summe von Count' },
    },
  ],
  page_pivot: {
    after: [{ op: 'create_pivot', at: 'E3', source: 'A1:C4', fields: { ...counted, filters: ['Name'] } }],
    edit: { at: 'E3', field: 'Name' },
    // One sheet for each item of the filter, placed before the sheet with the report and named
    // after the item. F1 on each shows the item chosen there.
    holds: book =>
      names(book) === 'apple,pear,One,Two' &&
      ['apple', 'pear'].every((name, at) => book.sheets[at]!.cells.get('F1')?.value === name),
  },
  name_pivot_label: ['E3', 'F3', 'E4', 'E6'].map(at => ({
    after: [{ op: 'create_pivot', at: 'E3', source: 'A1:C4', fields: { ...counted, rows: ['Name'] } }],
    edit: { at, text: 'New name' },
    cells: { [at]: 'New name', F4: 7.25, F6: 17.25 },
  })),
  change_pivot: {
    after: [pivoted],
    edit: { at: 'E3', form: 'tabular', totalRow: false, style: 'PivotStyleMedium2', subtotals: 'none' },
    cells: { E3: 'Name', F3: 'Double', E4: 'apple', F4: 14.5, E5: 'pear', E6: null },
  },
  filter_pivot: {
    after: [pivoted],
    edit: { at: 'E3', field: 'Name', items: ['Pear'] },
    cells: { E4: 'pear', F6: 10 },
  },
  sort_pivot: [
    {
      after: [pivoted],
      edit: { at: 'E3', field: 'Name', descending: true },
      cells: { E4: 'pear', E6: 'apple' },
    },
    {
      after: [pivoted],
      edit: { at: 'E3', field: 'Name', by: 'Sum of Count' },
      cells: { E4: 'apple', E6: 'pear' },
    },
  ],
  expand_pivot: {
    after: [pivoted],
    edit: { at: 'E3', field: 'Name', open: false },
    cells: { E5: 'pear', F5: 10 },
  },
  group_pivot: [
    {
      after: [pivoted],
      edit: { at: 'E3', field: 'Double', start: 0, end: 20, interval: 10 },
      cells: { E5: '10-20', F5: 7.25 },
    },
    {
      after: [
        { op: 'set_cells', at: 'A2', values: [['1/5/2025'], ['2/5/2025'], ['2/9/2026']] },
        { op: 'create_pivot', at: 'E3', source: 'A1:C4', fields: { ...counted, rows: ['Name'] } },
      ],
      edit: { at: 'E3', field: 'Name', levels: ['months', 'years'] },
      cells: { E4: '2025', E5: 'Jan', F5: 5, E7: '2026', E8: 'Feb', F9: 17.25 },
    },
  ],
  ungroup_pivot: {
    after: [pivoted, { op: 'group_pivot', at: 'E3', field: 'Double', interval: 10 }],
    edit: { at: 'E3', field: 'Double' },
    cells: { E5: 14.5, E7: 10 },
  },
  calculate_pivot: {
    after: [pivoted],
    edit: { at: 'E3', name: 'More', formula: '=Count*2+1' },
    cells: { G3: 'Sum of More', G4: 15.5, G8: 35.5 },
  },
  top_pivot: {
    after: [pivoted],
    edit: { at: 'E3', field: 'Name', by: 'Sum of Count', amount: 1 },
    cells: { E4: 'pear', F6: 10 },
  },
  source_pivot: {
    after: [pivoted],
    edit: { at: 'E3', source: 'A1:C3' },
    cells: { F8: 12.25 },
  },
  refresh_pivot: {
    after: [
      { op: 'create_pivot', at: 'E3', source: 'A1:C4', fields: { ...counted, rows: ['Name'] } },
      { op: 'set_cells', at: 'A4', values: [['plum', 1]] },
    ],
    edit: { at: 'E3' },
    cells: { E5: 'pear', F5: 5, E6: 'plum', F6: 1, F7: 13.25 },
  },
  detail_pivot: {
    after: [pivoted],
    edit: { at: 'F5' },
    // The new sheet is the first one.
    cells: { A1: 'Name', C1: 'Double', A2: 'apple', B2: 7.25, C2: 14.5, A3: null, E3: null },
  },
  create_data_table: {
    after: [{ op: 'set_cells', at: 'E1', values: [[null, '=B2+1'], [10], [20]] }],
    edit: { at: 'E1:F3', columnInput: 'B2' },
    cells: { F2: 11, F3: 21 },
    // The cells show 10 + 1 and 20 + 1, but plain numbers could do that too, so the link to the
    // input cell is checked as well.
    holds: book => one(book).cells.get('F2')?.dataTable?.firstInput === 'B2',
  },
  insert_sparklines: {
    edit: { at: 'E2:E4', kind: 'column', source: 'B2:C4' },
    // The middle sparkline must have got the middle row. Quotes around the sheet name are
    // optional, as the name doesn't need them.
    holds: ({ package: source }) =>
      /<xm:f>'?One'?!B3:C3<.*<xm:sqref>E3</.test(
        new TextDecoder().decode(source.partPeek('xl/worksheets/sheet1.xml')),
      ),
  },
  remove_sparklines: {
    after: [{ op: 'insert_sparklines', at: 'E2:E4', kind: 'line', source: 'B2:C4' }],
    edit: { at: 'E1:E9' },
    // With the last sparkline gone, no empty group or wrapper may stay behind in the sheet's
    // markup.
    holds: ({ package: source }) =>
      !new TextDecoder().decode(source.partPeek('xl/worksheets/sheet1.xml')).includes('sparkline'),
  },
  create_table: [
    { edit: { at: 'A1:C4', name: 'Fruit' }, holds: book => /displayName="Fruit"/.test(tableOf(book)) },
    { edit: { at: 'C1', name: 'Fruit' }, holds: book => /ref="A1:C4"/.test(tableOf(book)) },
    { edit: { at: 'A2:C4', hasHeaders: false }, cells: { A2: 'Column1', A3: 'pear', C5: 10 } },
  ],
  change_table: [
    {
      after: [fruit],
      edit: { at: 'B2', totalRow: true, name: 'Stock', columnStripes: true, title: 'What we have' },
      cells: { A5: 'Total', C5: '=SUBTOTAL(109,Stock[Double])' },
      // The total row shows in cells, but its count and the title, stored as alternative text, are
      // found in the table's part.
      holds: book => /totalsRowCount="1".*altText="What we have"/s.test(tableOf(book)),
    },
    {
      after: [fruit],
      edit: { at: 'B2', headerRow: false, style: '' },
      cells: { A1: null, A2: 'pear' },
      // Removing the header row empties A1 and leaves the data in row 2 where it was, so the table
      // has to count zero header rows.
      holds: book => one(book).tables[0]?.headerRows === 0,
    },
  ],
  resize_table: {
    after: [fruit],
    edit: { at: 'A1', range: 'A1:D6' },
    cells: { D1: 'Column1', C6: '=B6*2' },
  },
  total_table_column: {
    after: [fruit, { op: 'change_table', at: 'A1', totalRow: true }],
    edit: { at: 'B3', function: 'average' },
    cells: { B5: '=SUBTOTAL(101,Fruit[Count])' },
  },
  convert_table: [
    {
      after: [fruit, { op: 'set_cells', at: 'E1', values: [['=SUM(Fruit[Count])']] }],
      edit: { at: 'A1' },
      cells: { E1: '=SUM($B$2:$B$4)' },
      // The table's look is turned into ordinary cell formatting, so A1 keeps a fill. The formula
      // in E1 can no longer use the table's name and gets absolute references.
      holds: book => one(book).tables.length === 0 && styleAt(book, 'A1')?.fill !== undefined,
    },
    {
      after: [fruit, { ...pivoted, source: 'Fruit' }],
      edit: { at: 'A1' },
      // A PivotTable that read from the table by name has to point to the sheet and range instead,
      // or it would lose its source.
      holds: book => /<worksheetSource sheet="One" ref="A1:C4"\/>/.test(pivotDataOf(book)),
    },
  ],
  insert_table_lines: [
    { after: [fruit], edit: { at: 'A2:A3', axis: 'row' }, cells: { A4: 'pear', C2: '=B2*2' } },
    {
      after: [fruit, { op: 'change_table', at: 'A1', totalRow: true }],
      edit: { at: 'A5:A6', axis: 'row' },
      cells: { A5: null, C6: '=B6*2', A7: 'Total' },
    },
    { after: [fruit], edit: { at: 'A1', axis: 'column' }, cells: { A1: 'Column1', B1: 'Name' } },
    {
      after: [fruit],
      edit: { at: 'A1,C1', axis: 'column' },
      cells: { B1: 'Name', C1: 'Count', E1: 'Double' },
    },
  ],
  delete_table_lines: [
    { after: [fruit], edit: { at: 'A2:A4', axis: 'row' }, cells: { A2: null, C2: '=B2*2', A3: null } },
    { after: [fruit], edit: { at: 'A1,C1', axis: 'column' }, cells: { A1: 'Count', B1: null } },
  ],
  enter_in_all: { edit: { at: 'D2:D4', text: '=C2+1' }, cells: { D2: 11, D4: '=C4+1' } },
  enter_array: { edit: { at: 'E2:E4', text: '=B2:B4*2' }, cells: { E3: 14.5 } },
  clear_cells: [
    { edit: { at: 'B2:B4', what: 'contents' }, cells: { B3: null, C3: 0 } },
    {
      after: [{ op: 'format_cells', at: 'A1', font: { bold: true } }],
      edit: { at: 'A1', what: 'formats' },
      // Negated with optional chaining, so it holds whether the cell keeps a plain style or none
      // at all.
      holds: book => !styleAt(book, 'A1')?.font.bold,
    },
  ],
  merge_cells: { edit: { at: 'A6:C6', how: 'center' }, holds: book => one(book).merges.length === 1 },
  format_cells: {
    edit: { at: 'B2:B4', numberFormat: '0.00 "kg"', font: { bold: true, color: '#1F4E79' }, fill: '#FFF2CC' },
    // Looks at B3, in the middle of the range, to see that more than the first cell was formatted.
    holds: book => styleAt(book, 'B3')?.font.bold && styleAt(book, 'B3')?.numberFormat.includes('kg'),
  },
  draw_borders: {
    edit: { at: 'A1:C4', preset: 'outside' },
    // C4 is a corner and needs its bottom line, while B2 lies inside and must have got none.
    holds: book => styleAt(book, 'C4')?.borders.bottom && !styleAt(book, 'B2')?.borders.left,
  },
  apply_cell_style: { edit: { at: 'A1:C1', style: 'Total' }, holds: book => styleAt(book, 'A1')?.font.bold },
  update_cell_style: {
    after: [
      { op: 'apply_cell_style', at: 'A2', style: 'Good' },
      { op: 'format_cells', at: 'B2', font: { size: 20 } },
    ],
    edit: { at: 'B2', style: 'Good' },
    // The look of B2 goes into the style "Good", so A2, which uses that style but isn't named in
    // the edit, has to change with it.
    holds: book => styleAt(book, 'A2')?.font.size === 20,
  },
  change_cell_style: {
    after: [{ op: 'apply_cell_style', at: 'A2', style: 'Good' }],
    edit: { style: 'Good', look: { font: { size: 20 } }, includes: { fill: false } },
    // Here the style is changed by name alone, and the cell that uses it has to follow.
    holds: book => styleAt(book, 'A2')?.font.size === 20,
  },
  duplicate_cell_style: {
    edit: { style: 'Good', name: 'Better' },
    // "Good" is in use nowhere in this case, so duplicating must work with a style that no cell
    // has.
    holds: book => namedStyles(book).some(({ name }) => name === 'Better'),
  },
  delete_cell_style: {
    after: [{ op: 'apply_cell_style', at: 'A2', style: 'Good' }],
    edit: { style: 'Good' },
    // The cell that used the deleted style falls back to having no fill.
    holds: book => styleAt(book, 'A2')?.fill === undefined,
  },
  create_cell_style: {
    after: [{ op: 'format_cells', at: 'A1', font: { italic: true } }],
    edit: { at: 'A1', name: 'Mine' },
    holds: book => styleAt(book, 'A1')?.font.italic,
  },
  set_link: [
    {
      edit: { at: 'E2', address: 'https://example.org/?a=1&b=2' },
      cells: { E2: 'https://example.org/?a=1&b=2' },
    },
    { edit: { at: 'A2', address: 'https://example.org' }, cells: { A2: 'pear' } },
  ],
  remove_links: {
    after: [{ op: 'set_link', at: 'A2', location: 'Two!A1', text: 'there' }],
    edit: { at: 'A2' },
    cells: { A2: 'there' },
  },
  insert_lines: [
    { edit: { at: 'A2:A3', axis: 'row' }, cells: { A2: null, A4: 'pear', C4: '=B4*2' } },
    { edit: { at: 'A2,A4', axis: 'row' }, cells: { A2: null, A3: 'pear', A5: null, C6: '=B6*2' } },
  ],
  delete_lines: { edit: { at: 'A2', axis: 'column' }, cells: { A2: 5 } },
  insert_cells: { edit: { at: 'A2', move: 'down' }, cells: { A2: null, A3: 'pear', B2: 5 } },
  delete_cells: { edit: { at: 'A2', move: 'up' }, cells: { A2: 'apple' } },
  hide_lines: {
    edit: { at: '2:3', axis: 'row', hidden: true },
    // `2:3` names whole rows, and both have to be hidden.
    holds: book => one(book).hiddenRows.size === 2,
  },
  size_lines: {
    edit: { at: 'A:B', axis: 'column', size: 22 },
    // With the room beside the characters.
    holds: book => one(book).columnWidths.get(2) === 22.7109375,
  },
  default_width: { edit: { size: 12 }, holds: book => one(book).defaultColumnWidth === 12.7109375 },
  add_custom_view: { edit: { name: 'Wide' }, holds: book => customViews(book)[0]?.name === 'Wide' },
  show_custom_view: {
    after: [
      { op: 'hide_lines', at: 'A2', axis: 'row', hidden: true },
      { op: 'add_custom_view', name: 'Wide' },
      { op: 'hide_lines', at: 'A2', axis: 'row', hidden: false },
    ],
    edit: { name: 'Wide' },
    // The view was stored while row 2 was hidden, and the row was shown again afterwards. Showing
    // the view has to hide it once more.
    holds: book => one(book).hiddenRows.has(2),
  },
  delete_custom_view: {
    after: [{ op: 'add_custom_view', name: 'Wide' }],
    edit: { name: 'Wide' },
    // With the last view deleted, the list has to be empty.
    holds: book => customViews(book).length === 0,
  },
  add_window: {
    after: [{ op: 'add_window' }],
    edit: {},
    // The window from the start and two added ones make three. The workbook and each sheet need
    // one view per window, and ids count from zero, so the third is 2.
    holds: ({ package: source }) =>
      ['xl/workbook.xml', 'xl/worksheets/sheet2.xml'].every(
        part => textOf(source.partPeek(part)).match(/<(?:workbookView|sheetView)\b/g)?.length === 3,
      ) && /workbookViewId="2"/.test(textOf(source.partPeek('xl/worksheets/sheet1.xml'))),
  },
  hide_window: {
    edit: {},
    // The state of a window is kept in the workbook's part, and no cell or sheet shows it.
    holds: ({ package: source }) => /visibility="hidden"/.test(textOf(source.partPeek('xl/workbook.xml'))),
  },
  recommend_read_only: { edit: { on: true }, holds: recommendsReadOnly },
  show_objects: [
    { edit: { shown: false }, holds: book => !showsObjects(book) },
    {
      after: [
        { op: 'show_objects', shown: false },
        { op: 'insert_shape', at: 'B2', preset: 'rect' },
      ],
      edit: { shown: false },
      // Inserting a shape while objects are hidden must not keep a second hiding from taking
      // effect.
      holds: book => !showsObjects(book),
    },
  ],
  set_properties: {
    edit: { core: { title: 'Plan' }, summary: { company: 'Us' } },
    // Read back from the package, since properties are stored apart from the sheets.
    holds: ({ package: pkg }) => readDocumentProperties(pkg).core.title === 'Plan',
  },
  set_theme: {
    after: [{ op: 'format_cells', at: 'A1', fill: { theme: 4 } }],
    edit: { colors: { accent1: '#1F6F8B' }, fonts: { body: 'Georgia' } },
    holds: book => {
      const { fill, font } = styleAt(book, 'A1')!;
      // The fill was given as theme color 4, which is `accent1`, so it has to follow the new theme
      // without the cell being edited. The cell's font takes the new body font in the same way.
      return fill?.kind === 'solid' && fill.color === '#1F6F8B' && font.family === 'Georgia';
    },
  },
  add_sheet: { edit: { name: 'New', position: 0 }, holds: book => names(book) === 'New,One,Two' },
  rename_sheet: {
    after: [{ op: 'set_cells', at: 'D1', values: [['=Two!A1']] }],
    edit: { sheet: 'Two', name: 'It’s 2' },
    cells: { D1: "='It’s 2'!A1" },
  },
  delete_sheet: { edit: { sheet: 'Two' }, holds: book => names(book) === 'One' },
  move_sheet: { edit: { sheet: 'Two', position: 0 }, holds: book => names(book) === 'Two,One' },
  copy_sheet: { edit: { sheet: 'One' }, holds: ({ sheets }) => sheets.at(-1)!.cells.valueAt(3, 3) === 14.5 },
  hide_sheet: { edit: { sheet: 'Two', hidden: true }, holds: ({ sheets }) => sheets[1]!.state === 'hidden' },
  color_sheet: { edit: { color: '#FF0000' }, holds: book => one(book).tabColor },
  fill_cells: { edit: { at: 'A2:C4', to: 'down' }, cells: { A4: 'pear', C4: '=B4*2' } },
  flash_fill: {
    after: [{ op: 'set_cells', at: 'D2', values: [['PEAR 5']] }],
    edit: { at: 'D2:D4' },
    cells: { D2: 'PEAR 5', D3: 'APPLE 7.25', D4: 'PEAR 5' },
  },
  fill_series: { edit: { at: 'B2:B6', kind: 'linear', down: true, step: 3 }, cells: { B6: 17 } },
  sort_rows: {
    edit: { at: 'A1:C4', by: [{ line: 'A' }, { line: 'B', descending: true }], hasHeader: true },
    cells: { A1: 'Name', A2: 'apple', C2: '=B2*2' },
  },
  filter_rows: [
    {
      edit: { at: 'A1:C4', column: 'A', texts: ['pear'] },
      // Apple in row 3 is filtered out, and pear in row 2 stays.
      holds: book => one(book).hiddenRows.has(3) && !one(book).hiddenRows.has(2),
    },
    {
      // Whole columns mean the list in them, and a date is named as models read it.
      after: [{ op: 'set_cells', at: 'D1', values: [['Day'], ['1/1/2025'], ['2/1/2025'], ['1/1/2025']] }],
      edit: { at: 'A:D', column: 'D', texts: ['2025-01-01'] },
      // Rows 2 and 4 have the day asked for, so row 3 alone is hidden among the data. The date is
      // typed in one form and chosen in another.
      holds: book => one(book).hiddenRows.has(3) && !one(book).hiddenRows.has(4),
    },
  ],
  replace_texts: { edit: { at: 'A1:C4', find: 'p*r', text: 'plum' }, cells: { A2: 'plum', A3: 'apple' } },
  remove_duplicates: { edit: { at: 'A2:C4' }, cells: { A3: 'apple', A4: null } },
  add_rule: {
    edit: {
      at: 'B2:B4',
      rule: { test: { kind: 'cell', operator: 'greaterThan', values: ['6'] }, format: { bold: true } },
    },
  },
  clear_rules: {
    after: [
      {
        op: 'add_rule',
        at: 'B2',
        rule: { test: { kind: 'content', test: 'containsBlanks' }, format: { bold: true } },
      },
    ],
    edit: { everywhere: true },
  },
  insert_checkboxes: {
    edit: { at: 'E2:E3' },
    cells: { E3: false },
    // The value `false` could be typed by hand; the style is what makes it a check box.
    holds: book => styleAt(book, 'E3')?.checkbox,
  },
  define_name: {
    edit: { name: 'counts', refersTo: '=One!$B$2:$B$4' },
    // Counts the names of the whole workbook, which had none before.
    holds: ({ names }) => names.length === 1,
  },
  change_name: [
    {
      after: [
        { op: 'define_name', name: 'counts', refersTo: '=One!$B$2:$B$4' },
        { op: 'set_cells', at: 'E1', values: [['=SUM(counts)']] },
      ],
      edit: { name: 'counts', to: 'numbers', refersTo: '=One!$B$2:$B$3' },
      cells: { E1: '=SUM(numbers)' },
    },
    {
      after: [
        { op: 'define_name', name: 'list', refersTo: '=One!$A$1:$C$4' },
        { ...pivoted, source: 'list' },
      ],
      edit: { name: 'list', to: 'fruit', refersTo: '=One!$A$1:$C$4' },
      // A PivotTable that uses the name as its source has to follow when it is renamed, just as
      // the formula does in the case before.
      holds: book => /<worksheetSource name="fruit"\/>/.test(pivotDataOf(book)),
    },
  ],
  delete_name: {
    after: [{ op: 'define_name', name: 'counts', refersTo: '=1', ofSheet: true }],
    edit: { name: 'counts', ofSheet: true },
    // The name belongs to one sheet, so the edit has to say `ofSheet` too in order to mean that
    // one.
    holds: ({ names }) => names.length === 0,
  },
  set_up_page: { edit: { landscape: true, fit: { width: 1, height: 0 }, margins: { top: 1 } } },
  set_print_area: { edit: { at: 'A1:C4', how: 'set' }, holds: ({ names }) => names.length === 1 },
  set_print_titles: { edit: { at: 'A1', axis: 'row' }, holds: ({ names }) => names.length === 1 },
  change_page_breaks: [
    { edit: { at: 'B3', how: 'insert' } },
    { after: [{ op: 'change_page_breaks', at: 'B3', how: 'insert' }], edit: { how: 'reset' } },
  ],
  group_lines: {
    edit: { at: 'A2:A3', axis: 'row', how: 'group' },
    // Both grouped rows have to be in the outline, one entry per row.
    holds: book => one(book).rowOutline.size === 2,
  },
  show_detail: {
    after: [{ op: 'group_lines', at: 'A2:A3', axis: 'row', how: 'group' }],
    edit: { at: 'A2', axis: 'row', shown: false },
    // Hiding the detail hides the grouped rows themselves, and naming one of them, A2, is enough
    // to find the group.
    holds: book => one(book).hiddenRows.has(2),
  },
  clear_outline: { after: [{ op: 'group_lines', at: 'A2:A3', axis: 'row', how: 'group' }], edit: {} },
};
