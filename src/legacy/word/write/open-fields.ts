// The fields that are open while a story is written, one within another.

export interface OpenField {
  /** Only its result is kept: programs of today can't make it anew. */
  readonly isBare: boolean;
  /** It holds a drawing that stands in the line, and a picture for programs that can't draw. */
  readonly isDrawing: boolean;
}

/** Counts, so that a file with a million open fields takes no longer than one with few. */
export class OpenFields {
  readonly #fields: { readonly field: OpenField; isCode: boolean }[] = [];
  #codes = 0;
  #bareCodes = 0;

  /** Whether letters belong to the code of a field, however far out. */
  get areCode(): boolean {
    return this.#codes > 0;
  }

  /** Whether letters belong to the code of a field of which only the result is kept. */
  get areLeftOut(): boolean {
    return this.#bareCodes > 0;
  }

  get innermost(): OpenField | undefined {
    return this.#fields.at(-1)?.field;
  }

  begin(field: OpenField): void {
    this.#fields.push({ field, isCode: true });
    this.#count(field, 1);
  }

  /** The code of the innermost field ends, and its result begins; nothing when none is open. */
  separate(): OpenField | undefined {
    const last = this.#fields.at(-1);
    if (last?.isCode) {
      last.isCode = false;
      this.#count(last.field, -1);
    }
    return last?.field;
  }

  /** Ends the innermost field; nothing when none is open. */
  end(): OpenField | undefined {
    const last = this.#fields.pop();
    if (last?.isCode) this.#count(last.field, -1);
    return last?.field;
  }

  #count({ isBare }: OpenField, by: number): void {
    this.#codes += by;
    if (isBare) this.#bareCodes += by;
  }
}
