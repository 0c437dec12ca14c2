// Who composes the pages' pictures: the graphics card, or the CPU where only a software renderer was found. The
// web engine must be told before it starts, so each launch remembers for the next what it found.
import { readFileSync } from 'node:fs';
import { mkdir, rm, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';

interface CompositingRecord {
  readonly cpuCompositing: true;
  readonly glRenderer: string;
  readonly recordedAt: string;
}

export interface ForcedRendering {
  /** Everything by the CPU, whatever an earlier launch found. */
  readonly software: boolean;
  /** Only composing by the CPU. */
  readonly compositing: boolean;
}

const softwareRenderers = /swiftshader|llvmpipe|softpipe|software|basic render|lavapipe/i;

export type RendererKind = 'software' | 'hardware' | 'unknown';

function rendererKind(glRenderer: string): RendererKind {
  if (!glRenderer.trim()) return 'unknown';
  return softwareRenderers.test(glRenderer) ? 'software' : 'hardware';
}

/** Composing by the CPU, as the engine's own record of features tells. */
function needsSoftware(features: Readonly<Record<string, string>>, current: boolean): boolean {
  const status = features.gpu_compositing;
  return status === undefined ? current : status.startsWith('disabled') || status.includes('software');
}

export class RenderingPolicy {
  readonly #recordFile: string;
  readonly #forced: ForcedRendering;
  readonly #remembered: CompositingRecord | undefined;
  #softwareGl = false;
  #revision = 0;
  #published: boolean;
  /** Called with each new value, to tell the pages. */
  changed: (softwareRendering: boolean) => void = () => undefined;

  constructor(recordFile: string, forced: ForcedRendering) {
    this.#recordFile = recordFile;
    this.#forced = forced;
    this.#remembered = forced.software ? undefined : readRecord(recordFile);
    this.#published = forced.software || this.#remembered !== undefined;
    if (this.#remembered)
      console.log('[rendering] CPU compositing: an earlier launch found', this.#remembered.glRenderer);
  }

  get softwareRendering(): boolean {
    return this.#published;
  }

  /** Switches that the web engine starts with. */
  switches(given: readonly string[]): readonly string[] {
    const name = 'disable-gpu-compositing';
    return (this.#forced.compositing || this.#remembered) && !given.includes(name) ? [name] : [];
  }

  publish(found: boolean): void {
    const value = this.#forced.software || this.#remembered !== undefined || this.#softwareGl || found;
    if (value === this.#published) return;
    this.#published = value;
    console.log('[rendering] software rendering', value);
    this.changed(value);
  }

  /** Takes one update of the engine's graphics information; an answer that a newer update overtook is dropped. */
  async update(
    features: Readonly<Record<string, string>>,
    basic: () => Promise<{ readonly softwareRendering: boolean }>,
  ): Promise<void> {
    const revision = ++this.#revision;
    this.publish(needsSoftware(features, this.#published));
    const found = await basic().catch(() => undefined);
    if (found && revision === this.#revision)
      this.publish(needsSoftware(features, found.softwareRendering === true));
  }

  /** Remembers a software renderer for the next launch, or forgets it when the graphics card is back. */
  async settleGlRenderer(glRenderer: string): Promise<void> {
    const kind = rendererKind(glRenderer);
    console.log('[rendering] GL renderer', glRenderer || '(none)', kind);
    if (kind === 'software' && !this.#remembered) {
      this.#softwareGl = true;
      this.publish(true);
      await this.#remember(glRenderer);
    }
    if (kind === 'hardware' && this.#remembered) {
      console.log('[rendering] hardware GL again: GPU compositing from the next launch');
      await rm(this.#recordFile, { force: true }).catch(() => undefined);
    }
  }

  async #remember(glRenderer: string): Promise<void> {
    const record: CompositingRecord = {
      cpuCompositing: true,
      glRenderer,
      recordedAt: new Date().toISOString(),
    };
    try {
      await mkdir(dirname(this.#recordFile), { recursive: true });
      await writeFile(this.#recordFile, `${JSON.stringify(record, null, 2)}\n`);
    } catch (error) {
      console.error('[rendering] could not remember CPU compositing', error);
    }
  }
}

function readRecord(file: string): CompositingRecord | undefined {
  try {
    const record = JSON.parse(readFileSync(file, 'utf8'));
    return record?.cpuCompositing === true ? record : undefined;
  } catch {
    return undefined;
  }
}
