// Puts the rooms of this folder to work: budgets for the pages, leases for what is opened, and memory given back.
import type { Happened } from '#main/windows/happened.ts';
import type { Senders } from '#main/windows/send.ts';
import { IPC } from '#shared/channels.ts';
import type { DeviceBudgets, DeviceClass } from '#shared/device-budgets.ts';
import type { Messages, PageMemory, WindowId } from '#shell/shell.ts';
import { MemoryAdmission } from './admission.ts';
import { deviceClassOf, measureDevice } from './measure.ts';
import {
  cgroupMemoryReader,
  processTreeMemoryMb,
  systemAvailableMemoryMb,
  systemMemory,
} from './memory-readings.ts';
import { PressureWatch } from './pressure-watch.ts';

export interface DeviceHost {
  readonly memory: PageMemory;
  readonly messages: Pick<Messages, 'answer'>;
  readonly senders: Pick<Senders, 'send'>;
  readonly happened: Pick<Happened, 'cameToRest'>;
  readonly windows: () => readonly WindowId[];
  readonly softwareRendering: boolean;
}

export interface Device {
  readonly admission: MemoryAdmission;
  /** What this process may use, under whatever limit it runs. */
  readonly memoryMb: number;
  readonly currentBudgets: () => DeviceBudgets;
  readonly checkBudgets: () => DeviceBudgets;
  /** What opening a workbook may use, and what its cells take. */
  readonly workbookMemory: () => {
    readonly budgetMb: number;
    readonly xmlScale: number;
    readonly residentCellsMb: number;
  };
  /** Has every page give back what it keeps decoded. */
  readonly releasePages: () => Promise<void>;
  readonly stop: () => void;
}

/** Of all memory that this process may use, the application takes at most this share. */
const ownShare = 0.85;

export function installDevice(host: DeviceHost): Device {
  const { memory, messages, senders, happened, windows, softwareRendering } = host;
  const facts = measureDevice(softwareRendering);
  const deviceClass = deviceClassOf(facts);
  const headroom = process.platform === 'linux' ? cgroupMemoryReader() : undefined;
  const freeMb = () => Math.min(systemAvailableMemoryMb(systemMemory()), safely(headroom));
  const watch = new PressureWatch(deviceClass, freeMb, budgets => senders.send(IPC.deviceBudgets, budgets));
  const releasePages = async () =>
    void (await Promise.all(windows().map(window => releaseCachedMemory(memory, window))));
  const admission = new MemoryAdmission({
    deviceClass: () => deviceClass,
    async measure() {
      const used = processTreeMemoryMb(await ownProcesses(memory));
      return { freeMb: freeMb(), growthMb: facts.totalMemoryMb * ownShare - used };
    },
    reclaim: releasePages,
  });
  happened.cameToRest.subscribe(() => void releasePages());
  messages.answer(IPC.releaseMemory, (_, { window }) => releaseCachedMemory(memory, window));
  messages.answer(IPC.pageMemoryMb, async () => {
    const pages = (await memory.processes()).filter(({ type }) => type === 'renderer');
    return processTreeMemoryMb(pages);
  });
  watch.start();
  return {
    admission,
    memoryMb: facts.totalMemoryMb,
    currentBudgets: () => watch.budgets,
    checkBudgets: () => watch.check(),
    workbookMemory: () => ({
      budgetMb: admission.openMemoryMb(),
      xmlScale: workbookXmlScale(deviceClass),
      residentCellsMb: watch.budgets.residentCellsMb,
    }),
    releasePages,
    stop: () => watch.stop(),
  };
}

/** No limit, or a group that is gone: then only the system's own reading counts. */
function safely(headroom: (() => number) | undefined): number {
  try {
    return headroom?.() ?? Number.POSITIVE_INFINITY;
  } catch {
    return Number.POSITIVE_INFINITY;
  }
}

async function ownProcesses(memory: PageMemory) {
  const own = { id: process.pid, workingSetKb: process.memoryUsage.rss() / 1024 };
  return [own, ...(await memory.processes().catch(() => []))];
}

/** Bytes of a workbook's model for each byte of its sheets. */
function workbookXmlScale(deviceClass: DeviceClass): number {
  if (deviceClass === 'office2020') return 4;
  return deviceClass === 'workstation' ? 12 : 7;
}

/** Makes a page give back decoded pictures, fonts and garbage; false when it couldn't be asked. */
async function releaseCachedMemory(memory: PageMemory, window: WindowId): Promise<boolean> {
  try {
    await memory.tellCritical(window);
    await memory.collectGarbage(window);
    return true;
  } catch (error) {
    console.warn('[closed-document-memory] release failed', error);
    return false;
  }
}
