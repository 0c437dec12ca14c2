// What the web engine is told before it starts.
import { deviceClassOf, measureDevice } from '#main/device/measure.ts';
import { type CommandLine, configureRendererHeap } from './page-heap.ts';
import type { RenderingPolicy } from './rendering-policy.ts';

export function engineSwitches(rendering: RenderingPolicy, testing: boolean): readonly string[] {
  const values = new Map<string, string>();
  const commandLine: CommandLine = {
    value: name => values.get(name) ?? '',
    add: (name, value) => values.set(name, value),
  };
  const facts = measureDevice(false);
  configureRendererHeap(commandLine, { ...facts, deviceClass: deviceClassOf(facts) });
  return [
    ...[...values].map(([name, value]) => `${name}=${value}`),
    ...rendering.switches([]),
    // An automated check reaches the pages through a port; nobody else gets one.
    ...(testing ? ['remote-debugging-port=0'] : []),
  ];
}
