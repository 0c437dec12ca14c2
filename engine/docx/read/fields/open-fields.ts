// The fields that are open at a point of a paragraph, and what each says about the runs of its result.
import type { Font } from '#docx/model/font.ts';
import type { FieldCodePiece, WordTextRun } from '#docx/model/run.ts';
import type { OpenField } from '#docx/read/again/reading-trace.ts';
import type { FormCheckbox } from './form-checkbox.ts';

type RunFields = Partial<Omit<WordTextRun, 'text' | 'font' | 'source'>>;

/** A piece of an instruction with the look it is written in, which some fields draw their text in. */
export interface CodePiece {
  readonly text: string;
  readonly font: Font;
  readonly shift: number;
}

/** What a field's instruction makes of its result. */
export interface FieldRole {
  /** On every run of the result. */
  readonly all: RunFields;
  /** On its first run only. */
  readonly first: RunFields;
}

export class Field {
  readonly id: number;
  code: string;
  readonly pieces: CodePiece[] = [];
  /** The instruction with its inner fields apart, when it has any. */
  nested: FieldCodePiece[] | undefined;
  separated = false;
  role: FieldRole = { all: {}, first: {} };
  hasResult = false;
  /** What it shows, for a field that stands in the instruction of another one. */
  result = '';
  checkbox: FormCheckbox | undefined;
  dropDown: string | undefined;

  constructor(id: number, code = '') {
    this.id = id;
    this.code = code;
  }

  addCode(piece: CodePiece): void {
    this.pieces.push(piece);
    this.code += piece.text;
    this.nested?.push(piece.text);
  }

  /** The result of a field inside this one's instruction is part of the instruction. */
  addNested(code: readonly FieldCodePiece[], result: string): void {
    this.nested ??= this.code === '' ? [] : [this.code];
    this.nested.push({ code, result });
    this.code += result;
  }

  open(): OpenField {
    return { id: this.id, code: this.code, separated: this.separated };
  }
}

/** Nobody nests fields so deep. Damage leaves beginnings without ends, and each would cost time in all text behind it. */
const deepest = 64;

export class OpenFields {
  readonly #stack: Field[];

  constructor(open: readonly OpenField[], roleOf: (field: Field) => FieldRole) {
    this.#stack = open.map(each => {
      const field = new Field(each.id, each.code);
      field.separated = each.separated;
      // Its first run stands in the paragraph where the field began.
      if (each.separated) field.role = { all: roleOf(field).all, first: {} };
      return field;
    });
  }

  get innermost(): Field | undefined {
    return this.#stack.at(-1);
  }

  get depth(): number {
    return this.#stack.length;
  }

  begin(field: Field): void {
    this.#stack.push(field);
    if (this.#stack.length > deepest) this.#stack.shift();
  }

  end(): Field | undefined {
    return this.#stack.pop();
  }

  /** The innermost field whose instruction, not its result, is being read. */
  get inCode(): Field | undefined {
    return this.#stack.findLast(field => !field.separated);
  }

  /** Whether the innermost field stands in the instruction of another one. */
  get isInOtherCode(): boolean {
    return this.#stack.slice(0, -1).some(field => !field.separated);
  }

  /** Whether the result of a field with that name is being read. */
  isIn(name: string): boolean {
    return this.#stack.some(
      field => field.separated && field.code.trimStart().toUpperCase().startsWith(name),
    );
  }

  /** What the open fields put on the next run. */
  runFields(): RunFields {
    let fields: RunFields = {};
    for (const field of this.#stack) {
      fields = { ...fields, ...field.role.all, ...(!field.hasResult && field.role.first) };
    }
    const outer = this.#stack.find(field => field.separated);
    if (!outer || fields.fieldId === undefined || outer.id === fields.fieldId) return fields;
    const { fieldCode: code, fieldCodeNested: nested } = outer.hasResult ? {} : outer.role.first;
    const outerField = { id: outer.id, ...(code !== undefined && { code }), ...(nested && { nested }) };
    return { ...fields, outerField };
  }

  /** The next run is made: it is the first of each field that had none. */
  ran(): void {
    for (const field of this.#stack) field.hasResult = true;
  }

  left(): readonly OpenField[] {
    return this.#stack.map(field => field.open());
  }
}
