// The error of a part whose contents were damaged on the way.

/** A part's bytes are not those that its entry in the file records. */
export class PartCrcError extends Error {
  override name = 'PartCrcError';
  readonly part: string;

  constructor(part: string) {
    super(`${part} is damaged: its contents are not those that were saved`);
    this.part = part;
  }
}
