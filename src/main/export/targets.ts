// Where exports are written: the person chooses, and a document that is open here is never written over.
import { randomUUID } from 'node:crypto';
import { stat } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { chosenTarget } from '#main/files/atomic/chosen-target.ts';
import type { ExportAnswer, TargetAnswer, TargetQuestion } from '#shared/channels/export.ts';
import type { Shell, WindowId } from '#shell/shell.ts';
import { tr } from '#types/tr.ts';
import { exportFormats, formatOfName, hasFormat } from './formats.ts';

export interface TargetHost {
  readonly dialogs: Pick<Shell['dialogs'], 'save' | 'message'>;
  /** Whether a document tab shows this file. */
  readonly isOpen: (path: string) => boolean;
  /** The file of an open document; exports are proposed beside it. */
  readonly fileOf: (docId: string) => string | null | undefined;
  readonly folders: { readonly documents: string; readonly pictures: string };
}

type Refusal = Exclude<ExportAnswer, { readonly ok: true }>;

const longestName = 1024;
const mostWaiting = 16;

export const refused = (error: string): Refusal => ({ ok: false, error });

interface ReservedTarget {
  readonly path: string;
  readonly purpose: string;
  /** The document that is exported. */
  readonly docId: string | undefined;
}

export class ExportTargets {
  readonly #host: TargetHost;
  readonly #chosen = new Map<string, ReservedTarget>();

  constructor(host: TargetHost) {
    this.#host = host;
  }

  /**
   * The chosen file, with an extension of one of the formats; the first is proposed. Without formats, the file keeps the
   * extension of its suggested name.
   */
  async choose(
    window: WindowId,
    { docId, suggestedName }: TargetQuestion,
    formats: readonly string[],
    title: string,
  ): Promise<{ readonly ok: true; readonly filePath: string } | Refusal> {
    if (typeof suggestedName !== 'string' || suggestedName.length > longestName) {
      return refused('The export has no file name.');
    }
    const { dialogs, isOpen } = this.#host;
    const own = /\.([\w-]{1,16})$/.exec(suggestedName)?.[1] ?? '';
    const end = formats[0] === undefined ? own : exportFormats[formats[0]]!.extensions[0]!;
    const chosen = await dialogs.save(window, {
      title,
      path: this.#proposal(docId, suggestedName, end),
      filters: formats.map(format => ({ ...exportFormats[format]!, name: exportFormats[format]!.name() })),
    });
    if (chosen === undefined) return { ok: false, cancelled: true };
    const isNamed = formats.length !== 1 ? /[^./\\]\.[^./\\]+$/.test(chosen) : hasFormat(chosen, formats[0]!);
    const filePath = await chosenTarget(isNamed || !end ? chosen : `${chosen}.${end}`);
    const name = basename(filePath);
    if (isOpen(filePath)) {
      return refused(tr('"{name}" is open in kestro. Close it or choose another name.', { name }));
    }
    const existing = await stat(filePath).catch(() => undefined);
    if (existing?.isDirectory()) return refused(tr('"{name}" is a folder.', { name }));
    // The panel asked about the name that was typed, not about the one with its extension.
    if (existing && !isNamed && !(await this.#mayReplace(window, name)))
      return { ok: false, cancelled: true };
    return { ok: true, filePath };
  }

  /** Beside the document itself where it has a file. */
  #proposal(docId: string | undefined, suggestedName: string, end: string): string {
    const { fileOf, folders } = this.#host;
    const own = docId === undefined ? undefined : fileOf(docId);
    const folder = own ? dirname(own) : end === 'png' ? folders.pictures : folders.documents;
    const whole = suggestedName.replace(/[\0-\x1f/\\:*?"<>|]/g, '_');
    const isLike = end !== '' && whole.endsWith(`.${end}`);
    const name = isLike ? whole.slice(0, -end.length - 1) : whole.replace(/\.[^. ]{1,5}$/, '');
    return join(folder, (name || tr('Untitled')) + (end && `.${end}`));
  }

  async #mayReplace(window: WindowId, name: string): Promise<boolean> {
    const answer = await this.#host.dialogs.message(window, {
      kind: 'warning',
      message: tr('"{name}" already exists. Do you want to replace it?', { name }),
      buttons: [tr('Replace'), tr('Cancel')],
      default: 1,
      cancel: 1,
    });
    return answer === 0;
  }

  /** Chooses a file now for something that is made afterwards. */
  async reserve(
    window: WindowId,
    question: TargetQuestion,
    formats: readonly string[],
    title: string,
    purpose: string,
  ): Promise<TargetAnswer> {
    // A person who chooses anew has given up what they chose before.
    for (const [token, target] of this.#chosen) if (target.purpose === purpose) this.#chosen.delete(token);
    const answer = await this.choose(window, question, formats, title);
    if (!answer.ok) return answer;
    const token = randomUUID();
    if (this.#chosen.size >= mostWaiting) this.#chosen.delete(this.#chosen.keys().next().value!);
    this.#chosen.set(token, { path: answer.filePath, purpose, docId: question.docId });
    return { ok: true, token, format: formatOfName(answer.filePath, formats) };
  }

  /** The document for which a file is reserved; to be asked before that is taken. */
  documentOf(token: string): string | undefined {
    return this.#chosen.get(token)?.docId;
  }

  /** What the reserved file is called. */
  nameOf(token: string): string {
    return basename(this.#chosen.get(token)?.path ?? '');
  }

  /** The reserved file, once. */
  take(token: unknown, purpose: string): string | undefined {
    const target = this.#chosen.get(token as string);
    if (target?.purpose !== purpose) return undefined;
    this.#chosen.delete(token as string);
    return target.path;
  }
}
