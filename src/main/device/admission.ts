// Opens take a lease of memory before they read: what doesn't fit beside the documents that are open is refused
// while nothing is lost yet.
import { stat } from 'node:fs/promises';
import { basename } from 'node:path';
import { readBytes } from '#main/files/stores/read-bytes.ts';
import type { DeviceClass } from '#shared/device-budgets.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { megabyte } from './measure.ts';
import { estimateOpen, fileSizes, type OpenEstimate } from './open-estimate.ts';

/** Memory kept for a document that was opened. */
export interface Lease {
  release(): void;
  /** The editor stands: what only opening needed goes back, and with a wholly resident model all of it. */
  modelReady(fullyResident: boolean): void;
}

export interface MemoryNow {
  /** What the system, and the limits on this process, leave. */
  readonly freeMb: number;
  /** What the application may still grow by. */
  readonly growthMb: number;
}

export interface AdmissionHost {
  readonly deviceClass: () => DeviceClass;
  readonly measure: () => Promise<MemoryNow>;
  /** Gives back cached memory, once, before an open is refused. */
  readonly reclaim: () => Promise<void>;
}

/** Never given away: what the system itself needs to stay quick. */
const reserveMb = 192;
/** Smaller files open without a question: measuring would take longer than reading them. */
const smallBytes = 4 * megabyte;

export class MemoryAdmission {
  readonly #host: AdmissionHost;
  /** What each open document has still to take of its share. */
  readonly #pending = new Map<Lease, number>();
  #last: MemoryNow = { freeMb: Number.POSITIVE_INFINITY, growthMb: Number.POSITIVE_INFINITY };

  constructor(host: AdmissionHost) {
    this.#host = host;
  }

  async readAdmittedFile(
    path: string,
    forThreads = false,
  ): Promise<{ readonly bytes: Uint8Array; readonly lease: Lease }> {
    const info = await stat(path);
    if (!info.isFile()) throw Object.assign(new Error(`${path} is not a file`), { code: 'EISDIR' });
    if (info.size > smallBytes) await this.#makeRoom((info.size * 3) / megabyte, basename(path));
    const bytes = await readBytes(path, forThreads);
    const estimate = this.#estimate(bytes);
    if (bytes.length > smallBytes || estimate.peakMb > 512)
      await this.#makeRoom(estimate.peakMb, basename(path));
    return { bytes, lease: this.#lease(estimate) };
  }

  /** The bytes that will be kept differ from those of the file: an unlocked, repaired or converted package. */
  recheckPackage(lease: Lease, bytes: Uint8Array): void {
    const { peakMb } = this.#estimate(bytes);
    const before = this.#pending.get(lease) ?? 0;
    if (peakMb > before && peakMb - before > this.#room()) throw tooLarge();
    this.#pending.set(lease, peakMb);
  }

  /** What opening a workbook may use now. */
  openMemoryMb(): number {
    return Math.max(0, this.#room());
  }

  /** Measures anew, so that the checks that can't wait are right. */
  async refresh(): Promise<void> {
    this.#last = await this.#host.measure();
  }

  #estimate(bytes: Uint8Array): OpenEstimate {
    return estimateOpen(fileSizes(bytes), this.#host.deviceClass());
  }

  #room(): number {
    const pending = [...this.#pending.values()].reduce((sum, share) => sum + share, 0);
    return Math.min(this.#last.freeMb, this.#last.growthMb) - pending - reserveMb;
  }

  async #makeRoom(neededMb: number, name: string): Promise<void> {
    await this.refresh();
    if (neededMb <= this.#room()) return;
    await this.#host.reclaim();
    await this.refresh();
    if (neededMb > this.#room()) throw tooLarge(name);
  }

  #lease({ peakMb, deferredMb }: OpenEstimate): Lease {
    const lease: Lease = {
      release: () => void this.#pending.delete(lease),
      modelReady: fullyResident => {
        if (!this.#pending.has(lease)) return;
        if (fullyResident) this.#pending.delete(lease);
        else this.#pending.set(lease, deferredMb);
      },
    };
    this.#pending.set(lease, peakMb);
    return lease;
  }
}

const tooLarge = (name = tr('This document')) =>
  new UserFacingError(
    tr(
      '{name} is too large to open with the memory available on this PC. Close other documents and applications, then try again.',
      { name },
    ),
  );
