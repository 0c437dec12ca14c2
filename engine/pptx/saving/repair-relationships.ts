// Mends relationship parts: damaged ones, and those that list an id more than once.
import { type Relationship, readRelationship } from '#core/package/relationships.ts';
import { escapeXml } from '#core/xml/entities.ts';
import { attr, children } from '#core/xml/node.ts';
import { attributeSplice, elementsNamed, plainAttribute } from '#pptx/building/find-elements.ts';
import { parsePartTree } from '#pptx/reading/package/part-tree.ts';
import { sourcePartPathForRelsPath } from '#pptx/stored/links/part-paths.ts';
import { relationshipsNamespace } from '#pptx/stored/links/relationships.ts';
import { type NativeElement, rootElement } from '#pptx/stored/markup/element.ts';
import { spliced } from '#pptx/stored/markup/splice.ts';
import { getPartXml, type PartMap, setPartXml } from '#pptx/stored/package/part-map.ts';
import { tr } from '#types/tr.ts';

/** Mends what needs it, and adds a note for each repair. */
export function repairRelationshipParts(parts: PartMap, notes: string[]): void {
  // The names are copied first, because parts are written back while the loop runs.
  for (const rels of [...parts.keys()].filter(part => part.endsWith('.rels'))) {
    const owner = sourcePartPathForRelsPath(rels);
    // Links of a part that is gone are not worth mending. Where no owner can be told from the
    // path, the part is mended all the same.
    if (owner !== undefined && !parts.has(owner)) continue;
    const text = getPartXml(parts, rels)!;
    const root = soundRoot(text);
    // Damaged markup is rebuilt from what can be read; sound markup is only changed where ids
    // repeat, and keeps the rest of its text.
    const repaired = root === undefined ? readable(text) : withUniqueIds(text, root);
    // Only withUniqueIds answers undefined, when no id repeats. The part is then left untouched
    // and no note is added.
    if (repaired === undefined) continue;
    setPartXml(parts, rels, repaired.xml);
    notes.push(repaired.note(rels.slice(1)));
  }
}

interface Repair {
  readonly xml: string;
  /**
   * A function, because the path of the part is known only to the caller.
   */
  readonly note: (part: string) => string;
}

/**
 * A root with another name counts as damaged too, and leads to a rebuild.
 */
function soundRoot(text: string): NativeElement | undefined {
  try {
    const root = rootElement(text);
    return root.localName === 'Relationships' ? root : undefined;
  } catch {
    return undefined;
  }
}

/** The relationships that can still be read, the first of each id. */
function readable(text: string): Repair {
  const records = new Map<string, Relationship>();
  for (const node of children(parsePartTree(text).root, 'Relationship')) {
    const link = readRelationship(name => attr(node, name));
    // A link needs an id, a type and a target. "rId3" passes and "3a" doesn't, as it starts with a
    // digit. Ids that pass hold nothing that needs escaping, so they are written as they are
    // below.
    const isWhole = /^[A-Z_][\w.-]*$/i.test(link.id) && link.type && link.target;
    // A map keeps the order in which ids were first met, so the links come out in their old order.
    if (isWhole && !records.has(link.id)) records.set(link.id, link);
  }
  const entries = [...records.values()].map(({ id, type, target, external }) => {
    const mode = external ? ' TargetMode="External"' : '';
    return `<Relationship Id="${id}" Type="${escapeXml(type)}" Target="${escapeXml(target)}"${mode}/>`;
  });
  return {
    xml: `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n<Relationships xmlns="${relationshipsNamespace}">${entries.join('')}</Relationships>`,
    note: part =>
      tr('Repaired {part}: it was damaged; the {count} relationship(s) that could be read were kept.', {
        part,
        count: records.size,
      }),
  };
}

/** The first with an id keeps it, so that what names it keeps its meaning. */
function withUniqueIds(text: string, root: NativeElement): Repair | undefined {
  // Entries without an id are left alone and don't count as repeats of each other.
  const entries = elementsNamed(root, 'Relationship').filter(entry => plainAttribute(entry, 'Id'));
  const used = new Set(entries.map(entry => plainAttribute(entry, 'Id')));
  // With rId1, rId2 and rId1 there are three entries but two ids, so one of them repeats.
  if (used.size === entries.length) return undefined;
  const seen = new Set<string | undefined>();
  const repeated = entries.filter(entry => {
    const id = plainAttribute(entry, 'Id');
    // Adding to a set returns the set, so the right side is false for the first entry with an id.
    // That one is not picked; each later one is.
    return seen.has(id) || !seen.add(id);
  });
  let number = 1;
  const splices = repeated.map(entry => {
    // Numbers in use anywhere in the part are skipped. In the example above 1 and 2 are taken, so
    // the second rId1 becomes rId3, which is then marked as used for the next repeat.
    while (used.has(`rId${number}`)) number++;
    used.add(`rId${number}`);
    return attributeSplice(entry, 'Id', `rId${number}`);
  });
  // Names the ids as they were before the change, each of them once, however often it was
  // repeated.
  const ids = [...new Set(repeated.map(entry => plainAttribute(entry, 'Id')))].join(', ');
  return {
    xml: spliced(text, splices),
    note: part => tr('Repaired {part}: relationship id {ids} was listed more than once.', { part, ids }),
  };
}
