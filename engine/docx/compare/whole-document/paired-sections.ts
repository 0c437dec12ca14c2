// Pages of the sections that two versions of a document both have, and the headers that only one of them shows.
import { cloneTree, remove } from '#core/lossless/edit.ts';
import { elements, walkShared } from '#core/lossless/find.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { isBeside, looksChanged, setLook } from '#docx/compare/looks.ts';
import { bringAlong } from '#docx/edit/clipboard/paste-document.ts';
import { newHeader } from '#docx/edit/sections/headers/edit-header.ts';
import { differEvenPages } from '#docx/edit/sections/headers/header-setup.ts';
import { sectionPaths } from '#docx/edit/sections/section-properties.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { TrackingStamp } from '#docx/edit/text/revision-context.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { StoryKind } from '#docx/model/section.ts';

/** Pages get the size, margins and columns of the revised document, and remember their own. */
export const changePages =
  (revised: WordDocumentModel, track: TrackingStamp): WordCommand =>
  edit => {
    let own = sectionPaths(edit.document.tree);
    let theirs = sectionPaths(storedTree(revised.package, revised.part));
    // Where sections came or went, only the last ones are known to belong together: new ones come with the text above.
    if (own.length !== theirs.length) [own, theirs] = [own.slice(-1), theirs.slice(-1)];
    for (const [at, path] of own.entries()) {
      const other = theirs[at]!.at(-1)!;
      if (!looksChanged(path.at(-1), other)) continue;
      const copy = cloneTree(other);
      for (const each of elements(copy)) if (isBeside(each)) remove(copy, each);
      bringAlong(edit, [copy], revised.package, revised.part);
      setLook(edit, edit.open(path.slice(0, -1)), 'sectPr', copy, track);
    }
    return undefined;
  };

/** Headers and footers that only the revised document has begin empty: their text comes as a change. */
export const addHeaders =
  (revised: WordDocumentModel): WordCommand =>
  edit => {
    const { sections = [], differentOddEvenPages } = edit.document.model;
    // Pages that have no headers so far lose none by telling even and odd ones apart.
    const isBare = sections.every(({ headers, footers }) => !headers.default && !footers.default);
    const hasEven = revised.sections?.some(({ headers, footers }) => headers.even || footers.even);
    const differ = differentOddEvenPages || (isBare && hasEven && revised.differentOddEvenPages);
    if (differ && !differentOddEvenPages) differEvenPages(true)(edit);
    for (const [at, section] of sections.entries()) {
      const kinds: readonly StoryKind[] = [
        'default',
        ...(section.titlePage ? (['first'] as const) : []),
        ...(differ ? (['even'] as const) : []),
      ];
      for (const side of ['header', 'footer'] as const)
        for (const kind of kinds) {
          const partOf = (index: number) => revised.sections?.[index]?.[`${side}s`][kind]?.part;
          const part = partOf(at);
          const isNew = part !== undefined && part !== partOf(at - 1) && !section[`${side}s`][kind];
          if (isNew && walkShared(storedTree(revised.package, part), 'r').length > 0)
            newHeader(edit, at, side, kind);
        }
    }
    return undefined;
  };
