// The error of a part whose XML can't be read.

/** A part's XML does not read: `reason` tells why, `part` which part, once a package has named it. */
export class MalformedXmlError extends Error {
  override name = 'MalformedXmlError';
  readonly reason: string;
  readonly part: string | undefined;

  constructor(reason: string, part?: string, options?: ErrorOptions) {
    super(part === undefined ? reason : `${part} is damaged: ${reason}`, options);
    this.reason = reason;
    this.part = part;
  }
}
