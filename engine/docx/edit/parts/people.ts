// The people whose tracked changes a document holds: other programs show who they are by this part.
import { attribute } from '#core/lossless/attributes.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { child } from '#core/xml/node.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { isOn } from '#docx/read/markup.ts';
import { relatedRoot } from '#docx/read/scope.ts';
import { prefixOfRoot } from './word-prefix.ts';

const namespace = 'http://schemas.microsoft.com/office/word/2012/wordml';
const relationship = 'http://schemas.microsoft.com/office/2011/relationships/people';
const contentType = 'application/vnd.openxmlformats-officedocument.wordprocessingml.people+xml';

/** In the order in which they came to the document. */
export function peopleOf({ package: pkg, part }: WordDocumentModel): readonly string[] {
  const name = pkg.related(part, 'people');
  const root = name !== undefined && pkg.has(name) ? first(storedTree(pkg, name)) : undefined;
  return root ? elements(root, 'person').flatMap(each => attribute(each, 'author') ?? []) : [];
}

/** Names the author of a tracked change, once. A document that asks for no names gets none. */
export function listPerson(edit: WordEdit, author: string): void {
  const { document, parts } = edit;
  const { part: main, package: pkg } = document.model;
  const stored = pkg.related(main, 'people');
  const name = stored ?? `${main.slice(0, main.lastIndexOf('/') + 1)}people.xml`;
  const known = parts.has(name) ? elements(first(parts.read(name))!, 'person') : [];
  if (author === '' || known.some(person => attribute(person, 'author') === author)) return;
  if (isOn(child(relatedRoot(pkg, main, 'settings'), 'removePersonalInformation'))) return;
  if (!parts.has(name)) parts.add(name, `<w15:people xmlns:w15="${namespace}"></w15:people>`, contentType);
  if (stored === undefined) parts.relate(main, relationship, name);
  const root = opened(first(parts.write(name))!);
  const prefix = prefixOfRoot(root);
  const named = (local: string) => `${prefix}:${local}`;
  const presence = create(named('presenceInfo'), {
    [named('providerId')]: 'None',
    [named('userId')]: author,
  });
  root.children.push(create(named('person'), { [named('author')]: author }, [presence]));
}
