// The files of objects that other programs made, in parts of the new package.
import { CompoundFile } from '#core/compound-file/read.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import type { OfficeKind } from '#types/office-kind.ts';
import { tried } from './bytes.ts';
import type { OldFile } from './old-file.ts';

/** An object that another program made, which a picture stands for. */
export interface OldObject {
  /** The program's name for what it made, such as `Excel.Sheet.8`. */
  readonly program: string;
  readonly isIcon: boolean;
  /** Fails for a damaged one. */
  readonly file: () => Uint8Array;
}

export interface EmbeddedFile {
  readonly part: string;
  /** Of the relationship by which its picture names it. */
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
  readonly #folder: string;
  readonly #converted: OldFile['converted'];
  readonly #known = new Map<OldObject, EmbeddedFile | undefined>();

  /** `folder` is the one in which the package keeps its parts, such as `word`. */
  constructor(parts: StagedParts, folder: string, converted: OldFile['converted']) {
    this.#parts = parts;
    this.#folder = `${folder}/embeddings`;
    this.#converted = converted;
  }

  /** Nothing for one that is damaged, of which the picture stays. */
  of(object: OldObject): EmbeddedFile | undefined {
    if (!this.#known.has(object))
      this.#known.set(
        object,
        tried(() => this.#add(object)),
      );
    return this.#known.get(object);
  }

  #add({ program, file }: OldObject): EmbeddedFile {
    const bytes = file();
    const today = programs.find(([older]) => older.test(program))?.[1];
    const document = today && this.#document(bytes, today.kind);
    if (today && document) {
      const part = this.#parts.add(`${this.#folder}/${today.file}`, document, today.type);
      return { part, kind: 'package', program: today.name };
    }
    const part = this.#parts.add(`${this.#folder}/oleObject1.bin`, bytes, `${ooxml}oleObject`);
    return { part, kind: 'oleObject', program };
  }

  /** Programs since 2007 put documents of today into the files of old ones. */
  #document(bytes: Uint8Array, kind: OfficeKind): Uint8Array | undefined {
    const own = new CompoundFile(bytes).stream('Package');
    if (own) return own;
    const made = this.#converted?.(bytes);
    return made?.kind === kind ? made.bytes : undefined;
  }
}
