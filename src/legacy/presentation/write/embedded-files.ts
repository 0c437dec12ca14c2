// The files of objects that other programs made, in parts of the new presentation.
import { CompoundFile } from '#core/compound-file/read.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import type { PptObject } from '#legacy/presentation/read/objects.ts';
import { tried } from '#legacy/shared/bytes.ts';
import type { Converted } from '#legacy/shared/old-file.ts';
import type { OfficeKind } from '#types/office-kind.ts';

export interface EmbeddedFile {
  readonly part: string;
  /** Of the relationship by which a slide names it. */
  readonly kind: 'package' | 'oleObject';
  readonly program: string;
}

interface Program {
  readonly kind: OfficeKind;
  readonly name: string;
  readonly file: string;
  readonly type: string;
}

const ooxml = 'application/vnd.openxmlformats-officedocument.';

/** What these programs call their documents today. */
const programs: readonly (readonly [older: RegExp, today: Program])[] = [
  [
    /^Excel\.Sheet\.\d+$/,
    {
      kind: 'xlsx',
      name: 'Excel.Sheet.12',
      file: 'Microsoft_Excel_Worksheet1.xlsx',
      type: `${ooxml}spreadsheetml.sheet`,
    },
  ],
  [
    /^Word\.Document\.\d+$/,
    {
      kind: 'docx',
      name: 'Word.Document.12',
      file: 'Microsoft_Word_Document1.docx',
      type: `${ooxml}wordprocessingml.document`,
    },
  ],
  [
    /^PowerPoint\.Show\.\d+$/,
    {
      kind: 'pptx',
      name: 'PowerPoint.Show.12',
      file: 'Microsoft_PowerPoint_Presentation1.pptx',
      type: `${ooxml}presentationml.presentation`,
    },
  ],
];

/** Keeps each object once. */
export class EmbeddedFiles {
  readonly #parts: StagedParts;
  readonly #converted: (bytes: Uint8Array) => Converted | undefined;
  readonly #known = new Map<PptObject, EmbeddedFile | undefined>();

  constructor(parts: StagedParts, converted: (bytes: Uint8Array) => Converted | undefined) {
    this.#parts = parts;
    this.#converted = converted;
  }

  /** Nothing for one that is damaged, of which the picture stays. */
  of(object: PptObject): EmbeddedFile | undefined {
    if (!this.#known.has(object))
      this.#known.set(
        object,
        tried(() => this.#add(object)),
      );
    return this.#known.get(object);
  }

  #add({ program, file }: PptObject): EmbeddedFile {
    const bytes = file();
    const today = programs.find(([older]) => older.test(program))?.[1];
    const document = today && this.#document(bytes, today.kind);
    if (today && document) {
      const part = this.#parts.add(`ppt/embeddings/${today.file}`, document, today.type);
      return { part, kind: 'package', program: today.name };
    }
    const part = this.#parts.add('ppt/embeddings/oleObject1.bin', bytes, `${ooxml}oleObject`);
    return { part, kind: 'oleObject', program };
  }

  /** Programs since 2007 put documents of today into the files of old ones. */
  #document(bytes: Uint8Array, kind: OfficeKind): Uint8Array | undefined {
    const own = new CompoundFile(bytes).stream('Package');
    if (own) return own;
    const made = this.#converted(bytes);
    return made?.kind === kind ? made.bytes : undefined;
  }
}
