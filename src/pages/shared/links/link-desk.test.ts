/*
 * Runs LinkDesk against a stubbed bridge and editor: a refused file must leave the offer to update
 * links standing, and an update that refuses nothing must drop it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Kestro, useKestro } from '#bridge/kestro.ts';
import { IPC } from '#shared/channels.ts';
import { LinkDesk } from './link-desk.ts';
import type { LinkEditor } from './link-editor.ts';

test('the offer to update links goes once all were updated, and stays where a file can’t be read', async () => {
  let file: object = { error: 'It can’t be read.' };
  useKestro({
    // Channels other than `readLinkedFile` echo the targets, which gives `sources()` one state and
    // one address for its one file.
    request: async (channel: unknown, { targets }: { readonly targets: readonly string[] }) =>
      channel === IPC.readLinkedFile ? file : targets,
  } as unknown as Kestro);
  const editor = {
    links: async () => [{ id: '1', target: 'data.xlsx', what: '' }],
    update: async () => [],
  } as unknown as LinkEditor;
  let isOffered = true;
  const desk = new LinkDesk(editor, {
    dropLinkOffer: () => {
      isOffered = false;
    },
  });
  // The refusal is thrown before `updateAll()` reaches `dropLinkOffer()`.
  await assert.rejects(desk.updateAll(), /can’t be read/);
  assert.equal(isOffered, true);
  file = { bytes: new Uint8Array() };
  await desk.updateAll();
  assert.equal(isOffered, false);
});
