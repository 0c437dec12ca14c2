// Flaws that careless programs leave in files: a document that opens takes typing, and can be saved.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { strFromU8, unzipSync } from 'fflate';
import { readZipDirectory } from '#core/zip/directory.ts';
import { applyPptxEdits } from '#pptx/editor/apply-edits.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { malformedParts } from '#test-support/documents/forbidden-signs.ts';
import {
  packageOf,
  relationships,
  sheetFile,
  sheetNamespaces,
  slideFile,
  themeXml,
  withPart,
  wordFile,
} from '#test-support/office-file.ts';
import { xlsxPackageDamaged } from '#xlsx/read/repair/package-damage.ts';
import type { Road } from './road.ts';
import { roads } from './roads.ts';

/**
 * Makes one small document of each kind, harms it in one place, and checks that it can still be
 * edited. Tables of flaws, each a function from the text of a part to its harmed text, are crossed
 * with the documents and their parts, and each pairing becomes a test with a name of its own.
 * `assertEditable` is the common measure: open, show, type a word, open the result and find the
 * word. The tests further down build single cases that need several parts to be wrong together, or
 * a particular place in the text.
 */
const none = relationships({});
/**
 * A title placeholder with an empty paragraph. It goes into both the slide and its layout, so the
 * slide has a place to type and the layout a title to match.
 */
const titled = `<p:sp><p:nvSpPr><p:cNvPr id="2" name="Title"/><p:cNvSpPr><a:spLocks noGrp="1"/></p:cNvSpPr><p:nvPr><p:ph type="title"/></p:nvPr></p:nvSpPr><p:spPr/><p:txBody><a:bodyPr/><a:p/></p:txBody></p:sp>`;

/** Small documents; the flaws go into the relationships of `parts` and into the content types. */
const documents = {
  docx: {
    parts: ['word/document.xml'],
    bytes: wordFile('<w:p/>', { 'word/_rels/document.xml.rels': none }),
  },
  xlsx: {
    parts: ['xl/worksheets/sheet1.xml', 'xl/workbook.xml'],
    bytes: sheetFile({ One: '<sheetData/>' }, { 'xl/worksheets/_rels/sheet1.xml.rels': none }),
  },
  pptx: {
    parts: ['ppt/slides/slide1.xml', 'ppt/slideLayouts/slideLayout1.xml', 'ppt/presentation.xml'],
    bytes: withPart(slideFile([titled]), 'ppt/slideLayouts/slideLayout1.xml', text =>
      text.replace('</p:spTree>', `${titled}</p:spTree>`),
    ),
  },
};

/**
 * The common stem of relationship types; a last piece such as `/hyperlink` or `/image` is put
 * behind it.
 */
const type = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
/**
 * Takes the attributes first and gives the change to apply to a part. It needs a closing
 * `</Relationships>` in the text: without one nothing is replaced, and a test would pass without
 * its flaw.
 */
const added = (attributes: string) => (text: string) =>
  text.replace('</Relationships>', `<Relationship ${attributes}/></Relationships>`);

/**
 * Each is tried in every relationships part of `documents`, and its key becomes part of the test's
 * name. The calls that nest `added` put in two relationships, the inner one first.
 */
const relationshipFlaws: Record<string, (text: string) => string> = {
  'a link without a target': added(`Id="rId9" Type="${type}/hyperlink" Target="" TargetMode="External"`),
  'a relationship without a type': added('Id="rId9" Target="a.xml"'),
  'a relationship without an id': added(`Type="${type}/image" Target="a.png"`),
  'two relationships without ids': text => added('Target="a"')(added('Target="b"')(text)),
  'two relationships of one id': text =>
    added(`Id="rId9" Type="${type}/image" Target="a"`)(added(`Id="rId9" Type="${type}/x" Target="b"`)(text)),
  'another namespace': text => text.replace(/xmlns="[^"]*"/, 'xmlns="urn:other"'),
  'a web link that isn’t marked as external': added(
    `Id="rId9" Type="${type}/hyperlink" Target="http://a.example/"`,
  ),
  'a target with backslashes': added(`Id="rId9" Type="${type}/image" Target="..\\media\\image1.png"`),
  'a target that climbs out of the package': added(
    `Id="rId9" Type="${type}/image" Target="../../../../../a.png"`,
  ),
};

/**
 * For the content types, which have no relationships to spoil. The nesting of 400 elements is
 * well-formed; it tries readers that go down by recursion.
 */
const typeFlaws: Record<string, (text: string) => string> = {
  'a deeply nested element': text =>
    text.replace('</Types>', `${'<x>'.repeat(400)}${'</x>'.repeat(400)}</Types>`),
  'another namespace': text => text.replace(/xmlns="[^"]*"/, 'xmlns="urn:other"'),
  'an override without a type': text => text.replace('</Types>', '<Override PartName="/a.xml"/></Types>'),
};

/** Workbooks can't do without these parts: they are told as damaged, and a repair is offered. */
const damage: Record<string, (text: string) => string> = {
  'an end that is missing': text => text.slice(0, -20),
  'nothing at all': () => '',
  'two roots': text => `${text}<other/>`,
};

/**
 * Takes a harmed file along the whole road and fails if a step throws. The word is looked for in a
 * second opening of the saved bytes, because the first session would know it even if saving had
 * dropped it. It calls for a road that has both `edit` and `holds`.
 */
async function assertEditable(road: Road, bytes: Uint8Array): Promise<void> {
  const opened = await road(bytes, 'flawed');
  await opened.show();
  const edited = await opened.edit!('Kestrelwort');
  assert.ok(edited, 'there is a place to type');
  assert.ok(await (await road(edited, 'saved')).holds!('Kestrelwort'), 'what was typed is in the file');
}

for (const [kind, { parts, bytes }] of Object.entries(documents)) {
  const { road } = await roads[kind]!();
  const types = '[Content_Types].xml';
  // Puts the folder and the ending in: `word/document.xml` becomes `word/_rels/document.xml.rels`.
  const links = parts.map(part => part.replace(/[^/]+$/, name => `_rels/${name}.rels`));
  // Pairs each part with the flaws that make sense there: those of relationships for the links,
  // those of types for the content types.
  const places = [...links.map(part => [part, relationshipFlaws] as const), [types, typeFlaws] as const];
  // Without this one there is no slide to type on.
  const damaged = [...links, types].filter(part => part !== 'ppt/_rels/presentation.xml.rels');
  for (const [part, flaws] of places)
    for (const [flaw, change] of Object.entries(flaws))
      test(`${kind} with ${flaw} in ${part} opens, takes typing and is saved`, () =>
        assertEditable(road, withPart(bytes, part, change)));
  // These harm the XML as a whole, so the same three apply to links and content types alike.
  for (const part of damaged)
    for (const [flaw, change] of Object.entries(damage))
      test(`${kind} with ${flaw} in ${part}`, async () => {
        const file = withPart(bytes, part, change);
        // A workbook is not opened here; it is enough that the check for damage notices.
        if (kind === 'xlsx') assert.ok(xlsxPackageDamaged(file));
        else await assertEditable(road, file);
      });
}

/** What other programs may do to the names and the text of parts. */
const habits: Record<string, (name: string, text: string) => readonly [name: string, text: string]> = {
  'names that begin with a slash': (name, text) => [`/${name}`, text],
  'folders in other capitals than in links': (name, text) => [
    name.replace(/^(?:word|xl|ppt)\//, folder => folder.toUpperCase()),
    text,
  ],
  'names with a blank, which links write as an escape': (name, text) => [
    name.replace(/^(?=word|xl|ppt)/, 'my '),
    text.replace(/(Target="|PartName="\/)(?=(?:word|xl|ppt)\/)/g, '$1my%20'),
  ],
  'prefixes of their own in each part': (name, text) => [
    name,
    text.replace(/(<\/?|xmlns:)([ap])(?=[:=])/g, `$1$2${name.replace(/\W/g, '')}`),
  ],
};

for (const [kind, { bytes }] of Object.entries(documents))
  for (const [habit, change] of Object.entries(habits))
    test(`${kind} with ${habit} takes typing and is saved whole`, async () => {
      const { road } = await roads[kind]!();
      // A habit sees each part with its name, so it can change the names and the links to them in
      // one go. Changing just one side would leave links that lead nowhere.
      const parts = Object.entries(unzipSync(bytes)).map(([name, part]) => change(name, strFromU8(part)));
      // Types without showing first, so the edit can't lean on a layout made before.
      const edited = await (await road(packageOf(Object.fromEntries(parts)), 'unusual')).edit!('Kestrelwort');
      assert.deepEqual(malformedParts(edited!), []);
      // Part names that differ only in capitals count as one name in a package. In small letters,
      // a save that wrote `word/document.xml` beside `WORD/document.xml` shows up as a duplicate,
      // and the set becomes smaller than the list.
      const names = Object.keys(unzipSync(edited!)).map(name => name.toLowerCase());
      assert.equal(new Set(names).size, names.length);
      assert.ok(await (await road(edited!, 'saved')).holds!('Kestrelwort'));
    });

test('a deck with damaged parts that no slide needs is saved', async () => {
  const { road } = await roads.pptx!();
  // Three things make the spare layout: an entry in the master's list, a relationship `rId7` for
  // it, and the part itself. With one of them left out, the broken part would not be reached
  // through the master.
  const spare = withPart(documents.pptx.bytes, 'ppt/slideMasters/slideMaster1.xml', text =>
    text.replace('</p:sldLayoutIdLst>', '<p:sldLayoutId id="2147483650" r:id="rId7"/></p:sldLayoutIdLst>'),
  );
  const named = withPart(
    spare,
    'ppt/slideMasters/_rels/slideMaster1.xml.rels',
    added(`Id="rId7" Type="${type}/slideLayout" Target="../slideLayouts/cut.xml"`),
  );
  // The text ends in the middle of an attribute, so the part can't be read as XML at all.
  const file = packageOf({
    ...unzipSync(named),
    'ppt/slideLayouts/cut.xml': '<p:sldLayout><p:cSld name="Cut',
  });
  await assertEditable(road, file);
  // A master that ends too early still has its layouts.
  const cutMaster = withPart(documents.pptx.bytes, 'ppt/slideMasters/slideMaster1.xml', text =>
    text.slice(0, -20),
  );
  await assertEditable(road, cutMaster);
});

test('a layout that is broken, or whose master is, still takes slides', async () => {
  // The misspelt end tag leaves the shape tree open, so the layout is badly nested.
  const broken = withPart(documents.pptx.bytes, 'ppt/slideLayouts/slideLayout1.xml', text =>
    text.replace('</p:spTree>', '</p:spTrey>'),
  );
  // Ties the prefix `r` to a foreign namespace: `r:id` is still well-formed but no longer names a
  // relationship.
  const file = withPart(broken, 'ppt/slideMasters/slideMaster1.xml', text =>
    text.replace(/xmlns:r="[^"]*"/, 'xmlns:r="1"'),
  );
  // Index 1 is behind the only slide. The layout is named by its path with a leading slash.
  const insertion = {
    type: 'deck.insertSlide',
    slideIndex: 0,
    insertIndex: 1,
    layoutPath: '/ppt/slideLayouts/slideLayout1.xml',
  };
  // A fixed time keeps the result from depending on the clock.
  const stamp = { at: new Date(0), by: 'Survey' };
  const { bytes } = await applyPptxEdits(file, [insertion], { stamp });
  // The one slide from before and the new one.
  assert.equal(parsePptx(bytes).slides.length, 2);
});

test('a deck whose own part is cut off or badly nested is saved', async () => {
  const { road } = await roads.pptx!();
  // The closing tag has 13 characters, so 20 from its start keeps the list of slides whole and 7
  // characters more. What is lost lies behind the list.
  const cut = (text: string) => text.slice(0, text.indexOf('</p:sldIdLst>') + 20);
  // Closes an element inside the list that was never opened there, then starts another whose
  // attribute has no end. Here the fault sits in the list itself, before its closing tag.
  const crossed = (text: string) => text.replace('</p:sldIdLst>', '</p:sldSz></p:sldIdLst><p:a b="');
  for (const change of [cut, crossed])
    await assertEditable(road, withPart(documents.pptx.bytes, 'ppt/presentation.xml', change));
});

test('a workbook whose table of texts has another name takes new texts', async () => {
  const { road } = await roads.xlsx!();
  // `t="s"` makes the 0 an index into the table of texts, so the cell reads `soap` only if that
  // table is found.
  const cell = '<sheetData><row r="1"><c r="A1" t="s"><v>0</v></c></row></sheetData>';
  // The root is called `t` where the format has `sst`; the entry inside is as usual.
  const file = sheetFile(
    { One: cell },
    { 'xl/sharedStrings.xml': `<t ${sheetNamespaces}><si><t>soap</t></si></t>` },
  );
  // The workbook finds the table through this relationship, so the part alone would not be enough.
  const link = `Id="rId9" Type="${type}/sharedStrings" Target="sharedStrings.xml"`;
  await assertEditable(road, withPart(file, 'xl/_rels/workbook.xml.rels', added(link)));
});

for (const [kind, { bytes }] of Object.entries(documents)) {
  // For a docx this is `word/theme/theme1.xml`.
  const theme = `${{ docx: 'word', xlsx: 'xl', pptx: 'ppt' }[kind]}/theme/theme1.xml`;
  // Adds the theme to the small document, or puts it in place of the one that it has.
  const withTheme = (text: string) => packageOf({ ...unzipSync(bytes), [theme]: text });

  test(`${kind} whose theme names no real namespace gets the theme's own by the next save`, async () => {
    const { road } = await roads[kind]!();
    // Declares the prefix `a` anew on this element, so it and what stands in it fall out of the
    // drawing namespace while the text stays well-formed.
    const broken = themeXml.replace('<a:fmtScheme', '<a:fmtScheme xmlns:a="undefined"');
    const opened = await road(withTheme(broken), 'flawed');
    const saved = strFromU8(unzipSync((await opened.edit!('Kestrelwort'))!)[theme]!);
    // Takes the mended declaration out again and keeps the tag before it. What remains must equal
    // the sound theme character for character, so a save that changed anything else in it fails
    // too.
    assert.equal(saved.replace(/(<a:fmtScheme) xmlns:a="[^"]*\/drawingml\/2006\/main"/, '$1'), themeXml);
  });

  test(`${kind} whose theme doesn't inflate takes typing and is saved`, async () => {
    const { road } = await roads[kind]!();
    const file = withTheme(themeXml);
    // The bytes are overwritten in place, after packing, so the directory still lists the part as
    // before. This works because `data` is a view into `file`; with a copy the file would stay
    // whole. In deflate, a first byte of 0xff announces the reserved block type 3, which no
    // decoder accepts.
    readZipDirectory(file)
      .find(({ name }) => name === theme)!
      .data.fill(0xff, 0, 9);
    await assertEditable(road, file);
  });
}
