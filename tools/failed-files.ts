// A reporter for Node's test runner that only names the files with a failed test, each on a line of its own.
import type { EventData } from 'node:test';

type Event = { readonly type: string; readonly data: Partial<EventData.TestFail> };

export default async function* failedFiles(events: AsyncIterable<Event>): AsyncGenerator<string> {
  const named = new Set<string>();
  for await (const { type, data } of events) {
    // A file that ended without a word is a test of that name.
    const file = type === 'test:fail' ? (data.file ?? data.name) : undefined;
    if (!file || named.has(file)) continue;
    named.add(file);
    yield `${file}\n`;
  }
}
