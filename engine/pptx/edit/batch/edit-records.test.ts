// Every edit of the table, as scripts and the agent ask for it: done, saved and read again.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { toBase64 } from '#core/bytes/base64.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import '#test-support/documents/chart-workbooks.ts';
import { applyPptxEdits } from '#pptx/editor/apply-edits.ts';
import { faultsOf, withOtherFields } from '#test-support/agent/other-fields.ts';
import { malformedParts, withForbiddenSigns } from '#test-support/documents/forbidden-signs.ts';
import { sheetFile, slideFile, withPart } from '#test-support/office-file.ts';
import { type Case, editCases, type Op, slides } from './edit-cases.ts';
import { type DeckOperation, kindOf } from './operation-kinds.ts';

/**
 * A fixed time and author, so that two runs of the same edits can be compared.
 */
const stamp = { at: new Date(0), by: 'Ann' };

/**
 * Goes on the first slide only, so that 'slide.resetColorOverride' has an override to take away;
 * without it that pattern would match before the edit.
 */
const ownColors =
  '<a:overrideClrMapping bg1="lt1" tx1="dk1" bg2="lt2" tx2="dk2" accent1="accent1" accent2="accent2" accent3="accent3" accent4="accent4" accent5="accent5" accent6="accent6" hlink="hlink" folHlink="folHlink"/>';

/** With two layouts: an empty one, and one for a title and content. */
async function deckFile(): Promise<Uint8Array> {
  const at = { slideIndex: 0 };
  const content = { kind: 'layout', partPath: '/ppt/planned/Content.xml' } as const;
  const target = { kind: 'master', partPath: '/ppt/slideMasters/slideMaster1.xml' } as const;
  // The layout must come first, as the placeholder finds it by its planned path. That path ends
  // with this batch, so the cases use the stored slideLayout2.xml.
  const operations: readonly DeckOperation[] = [
    { type: 'master.insertLayout', ...at, target, name: 'Content', layoutPath: content.partPath },
    {
      type: 'layout.insertPlaceholder',
      ...at,
      target: content,
      placeholder: 'content',
      left: 90,
      top: 200,
      width: 400,
      height: 200,
    },
  ];
  const file = withPart(slideFile(slides), 'ppt/slides/slide1.xml', text =>
    text.replace('<a:masterClrMapping/>', ownColors),
  );
  return (await applyPptxEdits(file, operations, { stamp })).bytes;
}

/** All parts of a file, each behind its name. */
function textOf(file: Uint8Array): string {
  const { parts } = PptxBuilder.fromBuffer(file);
  // The name and line break before each part let patterns tie a match to one file, such as
  // slide1.xml.rels. Images are decoded too, since TextDecoder replaces bytes that it can't read
  // and doesn't throw.
  return [...parts.keys()].map(name => `${name}\n${new TextDecoder().decode(parts.get(name))}`).join('\n');
}

/**
 * Meant as a callback for map, so the second argument is the index: 3 gives
 * 00000003-0000-4000-8000-000000000000. An index of 10 would make the first group nine digits long
 * and be refused as no UUID, so a batch may have ten operations at most.
 */
const seeded = (operation: DeckOperation, at: number): DeckOperation => ({
  ...operation,
  seed: `0000000${at}-0000-4000-8000-000000000000`,
});

/**
 * The expression needs the g flag, or only its first match in each text is left out.
 */
const isSameBut = (left: RegExp, ...texts: readonly string[]): boolean =>
  new Set(texts.map(text => text.replace(left, ''))).size === 1;

test('every kind of edit is in the saved file, and gives the same file each time', async () => {
  const file = await deckFile();
  const cases = editCases(toBase64(file), toBase64(sheetFile({ Sheet1: '' })));
  for (const [type, given] of Object.entries(cases)) {
    for (const { after = [], edit = kindOf(type)!.example, gives } of [given].flat() as readonly Case<Op>[]) {
      // The type stands last, so no field of the edit can replace it.
      const operation = { slideIndex: 0, ...(edit as object), type } as DeckOperation;
      const before = (await applyPptxEdits(file, after, { stamp })).bytes;
      // Guards against a pattern that proves nothing because it already matches.
      assert.doesNotMatch(textOf(before), gives, `${type}, before it was done`);
      const edits = [...after, operation].map(seeded);
      const { bytes } = await applyPptxEdits(file, edits, { stamp, isStrict: true });
      assert.match(textOf(bytes), gives, type);
      assert.ok(parsePptx(bytes).slides.length > 0, type);
      const again = await applyPptxEdits(file, edits, { stamp });
      // Dates with a time are left out of the comparison; everything else must be equal, seeds
      // being the same in both runs.
      assert.ok(isSameBut(/\d{4}-\d\d-\d\dT[\d:.]+/g, textOf(again.bytes), textOf(bytes)), type);
    }
  }
});

test('texts with signs that XML has no place for leave every part readable', async () => {
  const file = await deckFile();
  const cases = editCases(toBase64(file), toBase64(sheetFile({ Sheet1: '' })));
  for (const [type, given] of Object.entries(cases))
    for (const { after = [], edit = kindOf(type)!.example } of [given].flat() as readonly Case<Op>[])
      for (const record of withForbiddenSigns(edit as object)) {
        const operation = { slideIndex: 0, ...record, type } as DeckOperation;
        // Where it isn't a text that is changed, the edit is refused.
        const done = await applyPptxEdits(file, [...after, operation], { stamp }).catch(() => undefined);
        // The operation is the message, as the kind alone wouldn't tell which text broke a part.
        if (done) assert.deepEqual(malformedParts(done.bytes), [], JSON.stringify(operation));
      }
});

test('an edit with a field left out, null or of another kind is refused by name, or leaves a sound file', async () => {
  const file = await deckFile();
  const cases = editCases(toBase64(file), toBase64(sheetFile({ Sheet1: '' })));
  const found: string[] = [];
  for (const [type, given] of Object.entries(cases))
    for (const { after = [], edit = kindOf(type)!.example } of [given].flat() as readonly Case<Op>[])
      for (const changed of withOtherFields(
        { slideIndex: 0, ...(edit as object), type },
        kindOf(type)!.fields,
      )) {
        // The preparation stays intact and only the record under test is changed, so a refusal
        // comes from the changed field.
        const faults = await faultsOf(changed, async record => {
          const operations = [...after, record as DeckOperation];
          return (await applyPptxEdits(file, operations, { stamp, isStrict: true })).bytes;
        });
        found.push(...faults);
      }
  // Compared once at the end, so a failure lists the faults of all kinds together.
  assert.deepEqual(found, []);
});
