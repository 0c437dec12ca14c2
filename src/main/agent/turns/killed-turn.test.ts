/*
 * Runs a chat turn in a child process, kills it at a random moment and opens the same folder here
 * with a new runner. The events that the child printed are replayed into the chat as a page would
 * have seen it, and that is compared with what the runner reads back. Then the chat is continued,
 * to show that a cut-off turn doesn't block the next one.
 */
import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { applyEvent } from '#pages/chat/apply-event.ts';
import type { ChatEvent, ChatSnapshot } from '#shared/chat/events.ts';
import { agentRoom } from '#test-support/agent/agent-room.ts';

/** More of them show more: `KESTRO_KILLS=100`. */
const kills = Number(process.env.KESTRO_KILLS) || 3;
const program = join(import.meta.dirname, '../../../../test-support/agent/chat-to-kill.ts');
const empty = { items: [], running: false, queued: false } as unknown as ChatSnapshot;

interface Told {
  readonly at: number;
  readonly event: ChatEvent;
}

/** Runs a turn and kills it that long after it has begun; answers what a page heard. */
async function killedTurn(folder: string, afterMs: number): Promise<{ told: readonly Told[]; at: number }> {
  const child = spawn(process.execPath, [program, folder], { stdio: ['ignore', 'pipe', 'inherit'] });
  let output = '';
  child.stdout.on('data', text => {
    output += text;
  });
  while (!output.includes('"running":true')) await sleep(5);
  await sleep(afterMs);
  const at = Date.now();
  child.kill('SIGKILL');
  // Unlike `exit`, `close` comes after the output has ended, so no line is missed.
  await new Promise(gone => child.once('close', gone));
  // The last piece is empty or a line that the kill cut in half, which would not parse.
  const lines = output.split('\n').slice(0, -1);
  return { told: lines.map(line => JSON.parse(line) as Told), at };
}

test('after a kill the chat opens with all that was seen, and goes on', async () => {
  for (let kill = 0; kill < kills; kill++) {
    const folder = mkdtempSync(join(tmpdir(), 'kestro-killed-'));
    try {
      const { told, at } = await killedTurn(folder, Math.random() * 4000);
      const place = told[0]!.event;
      // Only what was told over two seconds before the kill must have survived: with a kill at
      // 10000, lines before 8000 count.
      const seen = told
        .filter(line => line.at < at - 2000)
        .reduce((chat, { event }) => applyEvent(chat, event) ?? chat, empty);
      const room = await agentRoom({ folder });
      const { items } = await room.runner.chat(place);
      for (const item of seen.items) {
        const kept = items.find(({ id }) => id === item.id);
        assert.ok(kept, `${item.type} is lost`);
        // The stored text may be longer, since more can have been written after the last event
        // that counts.
        if (item.type === 'assistant' && kept.type === 'assistant')
          assert.ok(kept.text.startsWith(item.text));
      }
      assert.ok(items.some(({ type }) => type === 'user'));
      assert.deepEqual(
        items.filter(item => item.type === 'result').map(({ interrupted }) => interrupted),
        [true],
      );
      await room.runner.continueChat(place);
      // One result closes the killed turn, the other ends the continued one.
      assert.equal((await room.closed(place)).filter(({ type }) => type === 'result').length, 2);
      await room.close();
    } finally {
      rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
    }
  }
});
