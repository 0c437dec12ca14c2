// Which content type each part has, in the lossless tree of `[Content_Types].xml`.
import { attribute } from '#core/lossless/attributes.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, sameNamespace } from '#core/lossless/node.ts';

export const contentTypesPart = '[Content_Types].xml';

/** The entry that tells the type of this part alone. */
export function ownTypeEntry(tree: LosslessNode, part: string): LosslessNode | undefined {
  const name = `/${part}`.toLowerCase();
  return elements(first(tree)!, 'Override').find(each => attribute(each, 'PartName')?.toLowerCase() === name);
}

function usualTypeEntry(tree: LosslessNode, part: string): LosslessNode | undefined {
  const extension = extensionOf(part);
  return elements(first(tree)!, 'Default').find(
    each => attribute(each, 'Extension')?.toLowerCase() === extension,
  );
}

function extensionOf(part: string): string {
  return /\.([^./]*)$/.exec(part)?.[1]?.toLowerCase() ?? '';
}

/** The part's own type, else that of its extension. */
export function contentTypeIn(tree: LosslessNode, part: string): string | undefined {
  return attribute(ownTypeEntry(tree, part) ?? usualTypeEntry(tree, part), 'ContentType');
}

/** Tells the type of a part without an own entry: for its extension, unless that stands for another type. */
export function addContentType(tree: LosslessNode, part: string, type: string): void {
  const types = opened(first(tree)!);
  const extension = extensionOf(part);
  if (extension === '' || extension === 'xml' || usualTypeEntry(tree, part) !== undefined) {
    const own = create(sameNamespace(types, 'Override'), { PartName: `/${part}`, ContentType: type });
    types.children.push(own);
    return;
  }
  const usual = create(sameNamespace(types, 'Default'), { Extension: extension, ContentType: type });
  const at = types.children.findIndex(each => typeof each !== 'string' && hasLocalName(each, 'Override'));
  types.children.splice(at < 0 ? types.children.length : at, 0, usual);
}
