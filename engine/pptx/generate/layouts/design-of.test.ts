/*
 * Checks that `analyzeLayouts` takes its layouts from the master that slides use, even when a copy
 * that none uses comes first in the catalog.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { slideFile } from '#test-support/office-file.ts';
import { analyzeLayouts } from './analyze-layouts.ts';

test('new slides follow the design of the others, not one that was left in the file', () => {
  const builder = PptxBuilder.fromBuffer(slideFile(['']));
  const [own] = builder.getSlideMasterCatalog();
  const target = { kind: 'master', partPath: own!.partPath } as const;
  runBatch(builder, [{ type: 'master.duplicate', slideIndex: 0, target, name: 'Left' }]);
  // Reversing moves the duplicate ahead of the master that the slide follows.
  const orderedPartPaths = builder
    .getSlideMasterCatalog()
    .map(({ partPath }) => partPath)
    .reverse();
  runBatch(builder, [{ type: 'presentation.reorderMasters', slideIndex: 0, orderedPartPaths }]);
  // Guards the setup: were the used master still first, the comparison below would also hold for
  // code that simply takes the first one.
  assert.notEqual(builder.getSlideMasterCatalog()[0]!.partPath, own!.partPath);
  const paths = analyzeLayouts(builder).map(({ partPath }) => partPath);
  assert.deepEqual(
    paths,
    own!.layouts.map(({ partPath }) => partPath),
  );
});
