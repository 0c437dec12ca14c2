// What the web engine is told before it starts.
import { availableParallelism, totalmem } from 'node:os';
import { type CommandLine, configureRendererHeap } from './page-heap.ts';
import type { RenderingPolicy } from './rendering-policy.ts';

export function engineSwitches(rendering: RenderingPolicy, testing: boolean): readonly string[] {
  const values = new Map<string, string>();
  // Stands in for a command line: a later `add` of the same name replaces the earlier value, and
  // an unknown name reads as empty.
  const commandLine: CommandLine = {
    value: name => values.get(name) ?? '',
    add: (name, value) => values.set(name, value),
  };
  // Has to run before the list is built, which copies what it put into `values`.
  configureRendererHeap(commandLine, heapFacts());
  return [
    ...[...values].map(([name, value]) => `${name}=${value}`),
    ...rendering.switches([]),
    // An automated check reaches the pages through a port; nobody else gets one.
    ...(testing ? ['remote-debugging-port=0'] : []),
  ];
}

const megabyte = 1024 * 1024;

function heapFacts() {
  const limit = process.constrainedMemory();
  // Zero means no limit, and a limit at or above the real memory limits nothing.
  const memoryLimited = limit > 0 && limit < totalmem();
  const totalMemoryMb = Math.round((memoryLimited ? limit : totalmem()) / megabyte);
  // Either condition is enough: 16384 MB with 4 processors is small, 8193 MB with 5 is not.
  const isSmall = totalMemoryMb <= 8192 || availableParallelism() <= 4;
  return { memoryLimited, totalMemoryMb, deviceClass: isSmall ? 'office2020' : 'workstation' } as const;
}
