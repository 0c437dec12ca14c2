// What a document says of its mail merge: its kind, and the list that it is written to.
import { attribute } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';

export interface MergeSettings {
  readonly kind: 'letters' | 'directory';
  /** The path of the list, as the link to it has it. */
  readonly source: string;
}

const relations = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';

/** Notes the merge in the document's settings; without one, the document is like any other. */
export const withMergeSettings =
  (settings: MergeSettings | undefined): WordCommand =>
  edit => {
    const { parts, document } = edit;
    const main = document.model.part;
    const known = document.package.related(main, 'settings');
    if (!settings && (known === undefined || !first(first(storedTree(document.package, known)), 'mailMerge')))
      return undefined;
    const root = writeMainPart(edit, 'settings');
    const part = parts.related(main, 'settings')!;
    const old = parts.relationships(part).filter(({ type }) => type.endsWith('/mailMergeSource'));
    parts.unlink(part, new Set(old.map(({ id }) => id)));
    removeChildren(root, 'mailMerge');
    if (!settings) return undefined;
    const prefix = prefixOfRoot(root);
    const says = (name: string, val: string) => create(`${prefix}:${name}`, { [`${prefix}:val`]: val });
    const target = `file:///${encodeURI(settings.source.replaceAll('\\', '/').replace(/^\//, ''))}`;
    const id = parts.relateOutside(part, 'mailMergeSource', target);
    const kind = settings.kind === 'letters' ? 'formLetters' : 'catalog';
    const type = /\.(?:csv|tsv|txt)$/i.test(settings.source) ? 'textFile' : 'native';
    const merge = create(`${prefix}:mailMerge`, {}, [
      says('mainDocumentType', kind),
      says('dataType', type),
      create(`${prefix}:dataSource`, { 'xmlns:r': relations, 'r:id': id }),
    ]);
    setChild(root, merge);
    return undefined;
  };

/** What the stored document says; nothing for one that isn't merged. */
export function mergeSettings({ package: pkg, part }: WordDocumentModel): MergeSettings | undefined {
  const settings = pkg.related(part, 'settings');
  const merge =
    settings && pkg.has(settings) ? first(first(storedTree(pkg, settings)), 'mailMerge') : undefined;
  if (!merge) return undefined;
  const id = attribute(first(merge, 'dataSource'), 'id');
  const source = pkg.relationships(settings!).find(link => link.id === id)?.target ?? '';
  const kind = attribute(first(merge, 'mainDocumentType'), 'val') === 'catalog' ? 'directory' : 'letters';
  return { kind, source };
}
