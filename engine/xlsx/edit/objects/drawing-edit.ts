// The frame of every command on the objects of a worksheet: its drawing is read, changed and written back in one step,
// as far as the sheet's protection allows.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { assertAllowed } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import {
  elementChildren,
  keepChildren,
  localName,
  type RawElement,
  rawChild,
  xsdBoolean,
} from '#xlsx/raw-xml/element.ts';
import { serializeRawXml } from '#xlsx/raw-xml/write.ts';

/** A command on objects that can't be carried out. */
export class DrawingError extends UserFacingError {
  override name = 'DrawingError';
}

/** The part with the sheet's objects. Throws when it has none. */
export function drawingPart({ book }: WorkbookEditor, sheet: { readonly part: string }): string {
  const part = book.package.has(sheet.part) ? book.package.related(sheet.part, 'drawing') : undefined;
  if (!part || !book.package.has(part)) throw new DrawingError(tr('This sheet has no objects.'));
  return part;
}

/** Changes the root of the sheet's drawing as one step of that name. */
export function editDrawing(
  editor: WorkbookEditor,
  ref: SheetRef,
  label: string,
  change: (root: RawElement) => void,
): void {
  const sheet = editor.sheet(ref);
  const part = drawingPart(editor, sheet);
  const isGuarded = sheet.protection !== undefined && !sheet.protection.allow.objects;
  editor.transact(label, () => {
    editPart(editor, part, root => {
      const before = isGuarded ? objectsOf(root) : [];
      if (isGuarded && before.every(each => each.locked)) assertAllowed(sheet, 'objects');
      const stored = serializeRawXml({ declaration: '', root });
      change(root);
      if (isGuarded && !keepsLocked(before, objectsOf(root))) assertAllowed(sheet, 'objects');
      return serializeRawXml({ declaration: '', root }) !== stored;
    });
  });
}

interface GuardedObject {
  readonly markup: string;
  readonly locked: boolean;
}

const objectsOf = (root: RawElement): readonly GuardedObject[] =>
  elementChildren(root).map(anchor => ({
    markup: serializeRawXml({ declaration: '', root: anchor }),
    locked: xsdBoolean(rawChild(anchor, 'clientData')?.attrs.get('fLocksWithSheet'), true),
  }));

/** Whether every locked object is as it was, and lies in front of the same ones. */
function keepsLocked(before: readonly GuardedObject[], after: readonly GuardedObject[]): boolean {
  const behind = (objects: readonly GuardedObject[]) =>
    objects.flatMap(({ markup, locked }, at) =>
      locked
        ? [
            [
              markup,
              ...objects
                .slice(0, at)
                .map(each => each.markup)
                .sort(),
            ].join('\n'),
          ]
        : [],
    );
  const isSameSet = before.length === after.length;
  const [then, now] = isSameSet
    ? [behind(before), behind(after)]
    : [before, after].map(list => list.filter(each => each.locked).map(each => each.markup));
  return then.length === now.length && then.every((each, at) => each === now[at]);
}

const drawable = new Set(['sp', 'cxnSp', 'pic', 'grpSp', 'graphicFrame']);

/** What an anchor shows, also where it is one of several choices. */
export function rawContent(anchor: RawElement): RawElement | undefined {
  const isDrawable = (each: RawElement) => drawable.has(localName(each.name));
  const own = elementChildren(anchor).find(isDrawable);
  if (own) return own;
  const choices = rawChild(anchor, 'AlternateContent');
  return ['Choice', 'Fallback']
    .flatMap(name => elementChildren(rawChild(choices, name)).filter(isDrawable))
    .at(0);
}

/** The anchors of the objects with these ids, back to front. */
export function anchorsOf(root: RawElement, ids: ReadonlySet<string>): readonly RawElement[] {
  return elementChildren(root).filter(anchor => {
    const content = rawContent(anchor);
    const [properties] = elementChildren(content);
    return ids.has(rawChild(properties, 'cNvPr')?.attrs.get('id') ?? '');
  });
}

/** Takes children out of an element. */
export function removeChildren(parent: RawElement, gone: readonly RawElement[]): void {
  keepChildren(parent, child => !gone.includes(child));
}
