// Some writers spell a part otherwise where they link to it: in other capitals, or with escapes. Readers and edits of a
// presentation compare names as they are, so links are read with the names that the parts have.
import { decodeXmlPart } from '#core/bytes/utf8-part.ts';
import { foldedName } from '#core/package/folded-name.ts';
import { setRelationshipTarget } from '#pptx/stored/links/edit-relationships.ts';
import {
  relativeTarget,
  resolveRelationshipTarget,
  sourcePartPathForRelsPath,
} from '#pptx/stored/links/part-paths.ts';
import { parseRelationships } from '#pptx/stored/links/relationships.ts';
import { rewrittenPart } from './damage-marks.ts';
import { canonicalPartPath } from './part-map.ts';

export class StoredNames {
  readonly #names: ReadonlySet<string>;
  readonly #byFolded: ReadonlyMap<string, string>;

  constructor(names: Iterable<string>) {
    this.#names = new Set(names);
    this.#byFolded = new Map(Array.from(this.#names, name => [foldedName(name), name]));
  }

  /** The name under which a part is stored; the name itself where there is no such part. */
  spelling(name: string): string {
    return this.#names.has(name) ? name : (this.#byFolded.get(foldedName(name)) ?? name);
  }

  /** The bytes of a part; those of relationships lead to parts by their stored names. */
  inLinks(part: string, bytes: Uint8Array): Uint8Array {
    if (!part.endsWith('.rels')) return bytes;
    const owner = sourcePartPathForRelsPath(part) ?? '/';
    const text = decodeXmlPart(bytes);
    let spelled = text;
    for (const { target, external, xml } of parseRelationships(text)) {
      if (external) continue;
      const meant = canonicalPartPath(resolveRelationshipTarget(owner, target));
      const stored = this.spelling(meant);
      if (stored !== meant)
        spelled = spelled.replace(xml, () => setRelationshipTarget(xml, relativeTarget(owner, stored)));
    }
    return spelled === text ? bytes : rewrittenPart(bytes, spelled);
  }
}
