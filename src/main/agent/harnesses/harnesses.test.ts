// The agents of model makers are large: a test runs with those that `KESTRO_HARNESSES` holds, and names the others.
import assert from 'node:assert/strict';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { z } from 'zod';
import { claudeEnv } from '#main/agent/claude/claude-env.ts';
import { ClaudeHarness } from '#main/agent/claude/claude-harness.ts';
import type { ClaudeSdk } from '#main/agent/claude/claude-sdk.ts';
import { CodexHarness } from '#main/agent/codex/codex-harness.ts';
import { codexHome } from '#main/agent/codex/codex-home.ts';
import type { CodexSdk } from '#main/agent/codex/codex-sdk.ts';
import { fail, ok, type ToolDefinition, tool } from '#main/agent/tools/contract/tool.ts';
import type { ChatFiles } from '#main/projects/chats/chat-files.ts';
import type { ChatItem } from '#shared/chat/items.ts';
import { agentRoom } from '#test-support/agent-room.ts';
import { startModelService } from '#test-support/model-service.ts';
import { claudeBinary, codexBinary } from './binaries.ts';
import { Harnesses } from './harnesses.ts';

const data = mkdtempSync(join(tmpdir(), 'kestro-harnesses-'));
after(() => rmSync(data, { recursive: true, force: true, maxRetries: 5 }));
const harnesses = new Harnesses({
  folder: process.env.KESTRO_HARNESSES ?? data,
  lists: join(import.meta.dirname, 'lists'),
  changed: () => {},
});
const service = await startModelService();
after(() => service.close());

const read = tool('read_it', 'Reads', { path: z.string() }, async ({ path }) =>
  path === 'gone' ? fail(new Error('There is no such file.')) : ok(`text of ${path}`),
) as unknown as ToolDefinition;
const script = ['a', 'gone'].map(path => ({ tool: 'read_it', input: { path } }));
const told = (items: readonly ChatItem[]) =>
  items.map(item => {
    if (item.type === 'tool') return `${item.name} ${item.status}: ${item.result}`;
    return item.type === 'assistant' ? item.text : item.type === 'error' ? item.message : item.type;
  });

const claude = (files: ChatFiles) =>
  new ClaudeHarness({
    files,
    load: () => harnesses.load('claude') as Promise<ClaudeSdk>,
    binary: () => claudeBinary(harnesses),
    signIn: async model => ({
      model,
      env: claudeEnv(
        { kind: 'api-key', key: 'claude-secret' },
        { dataFolder: data, address: service.address.replace(/\/v1$/, '') },
      ),
    }),
  });
const codex = (files: ChatFiles) =>
  new CodexHarness({
    files,
    load: () => harnesses.load('codex') as Promise<CodexSdk>,
    binary: () => codexBinary(harnesses),
    signIn: async model => ({
      model,
      home: await codexHome(data, {}),
      apiKey: 'codex-secret',
      baseUrl: service.address,
    }),
  });

const cases = [
  ['claude', claude, 'claude-haiku-5-5'],
  ['codex', codex, 'gpt-6-luna'],
  ['codex', codex, 'unknown-model'],
] as const;
for (const [id, engine, model] of cases)
  test(`${id} with ${model}: the same turn as in the own loop, remembered and stopped`, {
    skip: harnesses.isInstalled(id) ? false : `${id} is not installed`,
  }, async () => {
    const room = await agentRoom({ engine, tools: [read] });
    try {
      service.failure = undefined;
      const place = room.place();
      await room.send(place, `Read both. [fake-tools]${JSON.stringify(script)}[/fake-tools]`, model);
      assert.deepEqual(told(await room.closed(place)), [
        'user',
        'read_it done: text of a',
        'read_it error: There is no such file.',
        service.answer,
        'result',
      ]);
      await room.send(place, 'And now?', model);
      await room.closed(place);
      const { messages, input } = service.requests.at(-1)!.body;
      assert.ok(JSON.stringify(messages ?? input).includes('text of a'));

      service.failure = { status: 401 };
      await room.send(place, 'Again', model);
      assert.match(told(await room.closed(place)).at(-2)!, /accept this sign-in/);
      service.failure = 'silence';
      await room.send(place, 'Wait', model);
      setTimeout(() => room.runner.stop(place), 1500);
      assert.equal(told(await room.closed(place)).at(-1), 'result');
    } finally {
      await room.close();
    }
  });
