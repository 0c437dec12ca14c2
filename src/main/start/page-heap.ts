// Sizes the pages' script heap where the process may use less memory than the machine has: the web engine looks
// at the machine alone and would grow past the limit.
import type { DeviceClass } from '#shared/device-budgets.ts';

export interface HeapFacts {
  readonly deviceClass: DeviceClass;
  readonly totalMemoryMb: number;
  /** The process runs under a limit below the machine's memory. */
  readonly memoryLimited: boolean;
}

/** The engine's command line before it starts. */
export interface CommandLine {
  value(name: string): string;
  add(name: string, value: string): void;
}

const flagsSwitch = 'js-flags';
const sizedAlready = /(?:^|\s)--max[-_]old[-_]space[-_]size(?:=|\s|$)/;
const leastMemoryMb = 256;

const heapCapMb: Readonly<Record<DeviceClass, number>> = {
  workstation: 4096,
  office2020: 3072,
  legacy2017: 2048,
  nogpu: 2048,
};

/** Answers the budget in MB, or nothing where the engine's own choice stands. */
export function configureRendererHeap(
  commandLine: CommandLine,
  { deviceClass, totalMemoryMb, memoryLimited }: HeapFacts,
  env: Readonly<Record<string, string | undefined>> = process.env,
): number | undefined {
  const isOff = [env.KESTRO_DEVICE_BUDGETS, env.KESTRO_RENDERER_HEAP].some(value => value?.trim() === 'off');
  if (!memoryLimited || !Number.isFinite(totalMemoryMb) || totalMemoryMb < leastMemoryMb || isOff)
    return undefined;
  const flags = commandLine.value(flagsSwitch);
  if (sizedAlready.test(flags)) return undefined;
  const share = deviceClass === 'workstation' ? 4 : 2;
  const budget = Math.floor(Math.min(heapCapMb[deviceClass], totalMemoryMb / share));
  commandLine.add(flagsSwitch, `${flags} --max-old-space-size=${budget}`.trim());
  return budget;
}
