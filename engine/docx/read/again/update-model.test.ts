/*
 * Checks that a model updated after an edit is the one that a full read of the edited package
 * gives. Documents are put together from strings of XML, parsed once, then edited step by step,
 * with each new package built on the one before so that unchanged parts are carried over. The
 * first tests make random edits and compare whole models; the later ones pin down which records
 * must stay the very same objects, when list numbers may lag behind, and what a style that comes
 * with an edit sets off. Seeds decide the random edits, so the steps must keep their order of
 * rolls.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { OfficePackage } from '#core/package/office-package.ts';
import type { WordBlock, WordDocumentModel } from '#docx/model/document.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { contentTypes, relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { hasOldLabels, updateDocxText, withNewLabels } from './update-model.ts';

const part = 'word/document.xml';
/**
 * Level 0 counts as "1.", level 1 puts the number above it in front, as in "1.a)", and level 2 is
 * a bullet. The indents are 720, 1440 and 2160.
 */
const levels = Array.from(
  { length: 3 },
  (_, at) =>
    `<w:lvl w:ilvl="${at}"><w:start w:val="1"/><w:numFmt w:val="${['decimal', 'lowerLetter', 'bullet'][at]}"/><w:lvlText w:val="${['%1.', '%1.%2)', '•'][at]}"/><w:pPr><w:ind w:left="${720 * (at + 1)}" w:hanging="360"/></w:pPr></w:lvl>`,
).join('');
/**
 * Both lists share one definition; list 2 differs by starting its top level at 5.
 */
const numbering = `<w:numbering ${wordNamespaces}><w:abstractNum w:abstractNumId="0">${levels}</w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num><w:num w:numId="2"><w:abstractNumId w:val="0"/><w:lvlOverride w:ilvl="0"><w:startOverride w:val="5"/></w:lvlOverride></w:num></w:numbering>`;
/**
 * A second version of the lists for edits of the numbering part alone: level 1 counts in Roman
 * capitals, and list 2 is now called 7, so paragraphs that ask for 2 no longer find it.
 */
const otherLists = numbering.replace('lowerLetter', 'upperRoman').replace('w:numId="2"', 'w:numId="7"');
const footnotes = `<w:footnotes ${wordNamespaces}>${[1, 2, 3, 4].map(id => `<w:footnote w:id="${id}"><w:p><w:r><w:footnoteRef/></w:r><w:r><w:t> note ${id}</w:t></w:r></w:p></w:footnote>`).join('')}</w:footnotes>`;

function documentOf(blocks: readonly string[]): OfficePackage {
  return new OfficePackage(
    wordFile(blocks.join(''), {
      '[Content_Types].xml': contentTypes({
        [part]: 'wordprocessingml.document.main',
        'word/numbering.xml': 'wordprocessingml.numbering',
        'word/footnotes.xml': 'wordprocessingml.footnotes',
      }),
      'word/_rels/document.xml.rels': relationships({
        rId1: ['numbering', 'numbering.xml'],
        rId2: ['footnotes', 'footnotes.xml'],
      }),
      'word/numbering.xml': numbering,
      'word/footnotes.xml': footnotes,
    }),
  );
}

/** A small generator with a seed, so that a failing run can be run again. */
function dice(seed: number): (sides: number) => number {
  // `>>> 0` brings the state back to an unsigned 32-bit number, so the result lies from 0 to
  // `sides - 1`. With seed 1 the first state is 1015568748, about 0.236 of the range, and
  // `roll(4)` gives 0.
  let state = seed;
  return sides => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return Math.floor((state / 2 ** 32) * sides);
  };
}

/**
 * The space attribute keeps the blank at the end of texts such as "block 3 ", and it is also the
 * mark behind which the typing edits put their words.
 */
const run = (text: string) => `<w:r><w:t xml:space="preserve">${text}</w:t></w:r>`;
const item = (text: string, level = 0, num = 1) =>
  `<w:p><w:pPr><w:numPr><w:ilvl w:val="${level}"/><w:numId w:val="${num}"/></w:numPr></w:pPr>${run(text)}</w:p>`;

/** Every kind of block whose reading depends on what stands before it. */
function randomBlock(roll: (sides: number) => number, text: string): string {
  // Notes, comments, fields and bookmarks draw from the same four ids, so that ends meet starts
  // and references meet bookmarks in other blocks. Doubled bookmarks, open ranges and ends without
  // a start come up as well.
  const id = 1 + roll(4);
  // The whole list is built before one entry is picked, so a block uses up four rolls whichever
  // kind it becomes. A roll added here changes all documents and edits that follow from a seed.
  const kinds = [
    `<w:p>${run(text)}</w:p>`,
    item(text, roll(3), 1 + roll(2)),
    item(text),
    `<w:p>${run(text)}<w:r><w:footnoteReference w:id="${id}"/></w:r></w:p>`,
    `<w:p><w:commentRangeStart w:id="${id}"/>${run(text)}</w:p>`,
    `<w:p>${run(text)}<w:commentRangeEnd w:id="${id}"/></w:p>`,
    `<w:p><w:r><w:fldChar w:fldCharType="begin"/></w:r><w:r><w:instrText>REF here${id} \\h</w:instrText></w:r><w:r><w:fldChar w:fldCharType="separate"/></w:r>${run(text)}</w:p>`,
    `<w:p>${run(text)}<w:r><w:fldChar w:fldCharType="end"/></w:r></w:p>`,
    `<w:p><w:bookmarkStart w:id="${id}" w:name="here${id}"/>${run(text)}<w:bookmarkEnd w:id="${id}"/></w:p>`,
    `<w:sdt><w:sdtContent><w:p>${run(text)}</w:p>${item('in a control')}</w:sdtContent></w:sdt>`,
    `<w:tbl><w:tblGrid><w:gridCol w:w="2000"/></w:tblGrid>${[1, 2, 3].map(row => `<w:tr><w:tc>${row === 2 ? item('cell') : `<w:p>${run(text + row)}</w:p>`}</w:tc></w:tr>`).join('')}</w:tbl>`,
    `<w:p><w:pPr><w:sectPr><w:pgSz w:w="${10000 + id}" w:h="15000"/></w:sectPr></w:pPr>${run(text)}</w:p>`,
    '<w:p/>',
  ];
  return kinds[roll(kinds.length)]!;
}

/**
 * Leaves out the package, which is another object in each of the two reads, and turns the key
 * lists into a plain object so that they are compared by content.
 */
const plain = (model: WordDocumentModel) => {
  const { package: _, emptyParagraphFonts: __, blockKeys, ...rest } = model;
  return { ...rest, keys: Object.fromEntries(blockKeys.lists) };
};

/**
 * One row with a cell for each string. The empty paragraph closes the cell, because
 * WordprocessingML wants a paragraph at the end even where a table comes last.
 */
const tableOf = (...cells: readonly string[]) =>
  `<w:tbl><w:tblGrid><w:gridCol w:w="2000"/></w:tblGrid><w:tr>${cells.map(cell => `<w:tc>${cell}<w:p/></w:tc>`).join('')}</w:tr></w:tbl>`;

/** The blocks as the text itself, of which long ones are kept by their elements, or in cells whose blocks are kept one by one: long ones, and those with tables. */
const holders: Readonly<Record<string, (blocks: readonly string[]) => readonly string[]>> = {
  // The 32 paragraphs in front reach the length from which a cell's blocks are kept one by one.
  // The cell without them starts with 13 children and can't grow to 32 in twelve steps, so it
  // changes between the two ways of reading as tables come and go among its blocks.
  text: blocks => blocks,
  'a long text': blocks => [`<w:p>${run('first')}</w:p>`.repeat(32), ...blocks],
  'a long cell': blocks => [tableOf(item('first').repeat(32) + blocks.join(''), item('beside'))],
  'a cell with and without tables': blocks => [tableOf(blocks.join(''), tableOf(item('beside')))],
  'a table in a cell': blocks => [tableOf(tableOf(blocks.join('')) + item('below'), item('beside'))],
};

for (const [name, held] of Object.entries(holders))
  test(`after any edit of ${name} the updated model equals a full read`, () => {
    for (let seed = 1; seed <= 12; seed++) {
      const roll = dice(seed);
      const blocks = Array.from({ length: 12 }, (_, at) => randomBlock(roll, `block ${at} `));
      let pkg = documentOf(held(blocks));
      let lists = numbering;
      let model = parseDocx(pkg);
      // The list of blocks is copied because the edits change it in place; package and model are
      // replaced as a whole and can be kept as they are.
      let before = { blocks: [...blocks], pkg, lists, model };
      for (let step = 0; step < 12; step++) {
        // May be one past the last block: an insertion then goes to the end, while removing,
        // replacing, typing and moving leave the text as it was, and the unchanged document is
        // read again.
        const at = roll(blocks.length + 1);
        const edit = roll(7);
        if (edit === 5) {
          // The step before is taken back, and the next edit begins there.
          blocks.splice(0, blocks.length, ...before.blocks);
          // The model is now older than the one read last, while what they share may already know
          // the later version. Nothing is compared here; the next edit shows whether the older
          // model still updates rightly.
          ({ pkg, lists, model } = before);
          continue;
        }
        before = { blocks: [...blocks], pkg, lists, model };
        // When a block is moved, its new place is rolled before it is taken out, so the place
        // counts by the old length; `splice` puts one that is too far at the end. Typing changes
        // only the first run of a block, and an empty paragraph has none to change.
        if (edit === 0) blocks.splice(at, 1);
        else if (edit === 1) blocks.splice(at, 0, randomBlock(roll, `new ${step} `));
        else if (edit === 2 && at < blocks.length) blocks[at] = randomBlock(roll, `other ${step} `);
        else if (edit === 3) lists = lists === numbering ? otherLists : numbering;
        else if (edit === 6) blocks.splice(roll(blocks.length), 0, ...blocks.splice(at, 1));
        else if (at < blocks.length)
          blocks[at] = blocks[at]!.replace(/xml:space="preserve">/, `$&typed ${step} `);
        const bytes = documentOf(held(blocks)).bytes(part);
        // `documentOf` writes the first version of the lists each time, so only the main part is
        // taken from it. The numbering part is replaced just when the lists change, and otherwise
        // comes along from the package before.
        const changed = {
          [part]: bytes,
          ...(edit === 3 && { 'word/numbering.xml': new TextEncoder().encode(lists) }),
        };
        pkg = OfficePackage.fromParts({ ...pkg.partVersions(), ...changed }, { template: pkg });
        model = updateDocxText(model, pkg);
        // Reads from bytes, so nothing that the update kept can help. The block keys are handed
        // over because they depend on the earlier edits, which a fresh read can't know.
        const full = parseDocx(new OfficePackage(pkg.toBytesView()), { blockKeys: model.blockKeys });
        assert.deepEqual(plain(model), plain(full), `seed ${seed}, step ${step}`);
      }
    }
  });

test('numbers far behind a new item follow when they are asked for', () => {
  // Plain paragraphs stand at 299, 599, 899 and 1199, and items at multiples of 7 are one level
  // down, so a change near the top shifts numbers over a long way.
  const items = Array.from({ length: 1200 }, (_, at) =>
    at % 300 === 299 ? `<w:p>${run('text')}</w:p>` : item('item', at % 7 ? 0 : 1),
  );
  let pkg = documentOf(items);
  let model = parseDocx(pkg);
  const roll = dice(3);
  for (let step = 0; step < 40; step++) {
    const at = roll(items.length);
    // One step in three types into a block; the others put in a new item, either between two
    // blocks or in place of one, as `roll(2)` removes none or one.
    if (roll(3) === 0) items[at] = items[at]!.replace(/preserve">/, `$&typed ${step} `);
    else items.splice(at, roll(2), item(`new ${step}`, roll(2), 1 + roll(2)));
    const changed = { [part]: documentOf(items).bytes(part) };
    pkg = OfficePackage.fromParts({ ...pkg.partVersions(), ...changed }, { template: pkg });
    model = updateDocxText(model, pkg, { labelsLater: true });
    // Makes sure that the first edit really leaves old labels behind, or the comparisons below
    // would say nothing about lagging numbers.
    if (step === 0) assert.ok(hasOldLabels(model));
    const full = parseDocx(new OfficePackage(pkg.toBytesView()), { blockKeys: model.blockKeys });
    // Around the edit the labels must be right at once. The first step rolls block 284, so 283 to
    // 382 are compared there; blocks further on may wait for `withNewLabels`.
    const near = at - 1;
    assert.deepEqual(
      model.blocks.slice(near, near + 100),
      full.blocks.slice(near, near + 100),
      `step ${step}`,
    );
    const settled = withNewLabels(model);
    assert.ok(!hasOldLabels(settled));
    assert.deepEqual(plain(settled), plain(full), `step ${step}`);
    // The next edit comes before or behind the numbers have followed.
    if (roll(2)) model = settled;
  }
});

/**
 * Changes the first match only and passes all other parts on in the versions that the model was
 * read from.
 */
function edited(model: WordDocumentModel, from: string | RegExp, to: string): WordDocumentModel {
  const text = new TextDecoder().decode(model.package.bytes(part)).replace(from, to);
  const parts = { ...model.package.partVersions(), [part]: new TextEncoder().encode(text) };
  return updateDocxText(model, OfficePackage.fromParts(parts, { template: model.package }));
}

/**
 * The places in `b` whose record isn't in `a` at all. Records are compared as objects and wherever
 * they stand, so a block that only moved doesn't count.
 */
const differing = (a: readonly WordBlock[], b: readonly WordBlock[]) =>
  b.flatMap((block, at) => (a.includes(block) ? [] : [at]));

test('what an edit leaves alone comes back as the very same records', () => {
  // Forty rows are more than the 16 children up to which a table's key is made in one piece, so
  // this key is put together from those of its rows.
  const rows = Array.from(
    { length: 40 },
    (_, at) => `<w:tr><w:tc><w:p>${run(`row ${at};`)}</w:p></w:tc></w:tr>`,
  );
  const model = parseDocx(
    documentOf([
      `<w:p>${run('first')}</w:p>`,
      item('item one'),
      item('two'),
      `<w:tbl><w:tblGrid><w:gridCol w:w="2000"/></w:tblGrid>${rows.join('')}</w:tbl>`,
      item('three'),
      `<w:p>${run('last')}<w:r><w:footnoteReference w:id="1"/></w:r></w:p>`,
    ]),
  );
  const typed = edited(model, 'first', 'first word');
  assert.deepEqual(differing(model.blocks, typed.blocks), [0]);
  assert.equal(typed.notes[0]?.paragraphs[0], model.notes[0]?.paragraphs[0]);

  const inList = edited(typed, 'item one', 'another one');
  assert.deepEqual(differing(typed.blocks, inList.blocks), [1]);

  const inTable = edited(inList, 'row 7;', 'row seven');
  assert.deepEqual(differing(inList.blocks, inTable.blocks), [3]);
  const [before, after] = [inList.blocks[3], inTable.blocks[3]];
  assert(before?.kind === 'table' && after?.kind === 'table');
  assert.deepEqual(
    after.rows.flatMap((row, at) => (row === before.rows[at] ? [] : [at])),
    [7],
  );

  // The pattern matches the empty place before the paragraph, so the new item goes in front of it.
  // Block 1 is new and 2, 3 and 5 get higher numbers, while the table, now at 4, and the last
  // paragraph, now at 6, keep their records.
  const inserted = edited(inTable, /(?=<w:p><w:pPr>.{0,120}another one)/, item('zero'));
  assert.deepEqual(differing(inTable.blocks, inserted.blocks), [1, 2, 3, 5], 'only labels after it change');
  const labels = inserted.blocks.flatMap(block =>
    block.kind === 'paragraph' ? (block.listMarker ?? []) : [],
  );
  assert.deepEqual(labels, ['1.', '2.', '3.', '4.']);
  // The paragraph went from place 1 to 2 but keeps its address, which goes by its key and not by
  // its place.
  assert.equal(inserted.blocks[2]?.source.address, inTable.blocks[1]?.source.address);
});

test('numbers in a table are right again after a step was taken back', () => {
  const rows = [item('of another list', 0, 2), item('three')].map(
    cell => `<w:tr><w:tc>${cell}</w:tc></w:tr>`,
  );
  const table = `<w:tbl><w:tblGrid><w:gridCol w:w="2000"/></w:tblGrid>${rows.join('')}</w:tbl>`;
  const model = parseDocx(documentOf([`<w:p>${run('title')}</w:p>`, item('one'), item('two'), table]));
  // The result is dropped on purpose: without its first item the list gives "three" the number 2.
  // The next edit starts from the older model again, and that answer must not turn up in its
  // table.
  edited(model, /<w:pPr>.*?<\/w:pPr>(?=.{0,60}one)/, '');
  const { blocks } = edited(model, 'title', 'longer title');
  assert(blocks[3]?.kind === 'table');
  assert.equal(blocks[3].rows[1]!.cells[0]!.paragraphs[0]!.listMarker, '3.');
});

test('a style that an edit brings along leaves the other paragraphs alone', () => {
  const style = (id: string) => `<w:style w:styleId="${id}"><w:rPr><w:b/></w:rPr></w:style>`;
  const styles = (...ids: string[]) => `<w:styles ${wordNamespaces}>${ids.map(style).join('')}</w:styles>`;
  const styled = (id: string) => `<w:p><w:pPr><w:pStyle w:val="${id}"/></w:pPr>${run(id)}</w:p>`;
  const write = (body: string, sheet: string) =>
    wordFile(body, {
      'word/_rels/document.xml.rels': relationships({ rId1: ['styles', 'styles.xml'] }),
      'word/styles.xml': sheet,
    });
  // The first sheet lacks "Gone", though a paragraph asks for it, so the style is known as missing
  // when the second sheet arrives.
  const after = (sheet: string, change: string) => {
    const first = new OfficePackage(write(styled('A') + styled('Gone') + styled('A'), styles('A')));
    const model = parseDocx(first);
    const next = new OfficePackage(write(styled('A') + styled('Gone') + styled(change), sheet), first);
    const updated = updateDocxText(model, next);
    return { changed: differing(model.blocks, updated.blocks), updated };
  };
  const added = after(styles('A', 'New'), 'New');
  assert.deepEqual(added.changed, [2]);
  const [, , last] = added.updated.blocks;
  assert(last?.kind === 'paragraph' && last.runs[0]?.font.bold);
  // The second version took over the paragraph without asking for "Gone" again, yet that it was
  // missed must be remembered, or the paragraph would stay without bold here.
  const sheet = new TextEncoder().encode(styles('A', 'New', 'Gone'));
  const { package: pkg } = added.updated;
  const all = OfficePackage.fromParts({ ...pkg.partVersions(), 'word/styles.xml': sheet }, { template: pkg });
  const [, found] = updateDocxText(added.updated, all).blocks;
  assert(found?.kind === 'paragraph' && found.runs[0]?.font.bold, 'asked for two versions before');
  // The text is the same in both versions. One style that was missed before is enough to make all
  // three paragraphs be read anew, not just the one that names it.
  assert.deepEqual(
    after(styles('A', 'Gone'), 'A').changed,
    [0, 1, 2],
    'a paragraph had asked for that style',
  );
});
