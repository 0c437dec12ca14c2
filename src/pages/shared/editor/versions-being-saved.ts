// Which version of a document a save took along: edits go on while it is written.

export class VersionsBeingSaved<Version> {
  readonly #versions = new Map<number, Version>();

  /** This version goes to be written. */
  handOver(generation: number, version: Version): void {
    this.#versions.set(generation, version);
  }

  /** What is on disk now; nothing where the save began before the document was read anew. */
  saved(generation: number): Version | undefined {
    const version = this.#versions.get(generation);
    for (const known of this.#versions.keys()) if (known <= generation) this.#versions.delete(known);
    return version;
  }
}
