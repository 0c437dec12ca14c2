// The frame of every command on the objects of a worksheet: its drawing is read, changed and written back in one step,
// as far as the sheet's protection allows.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import { booleanAttr, child } from '#core/xml/node.ts';
import { ownIdentity } from '#shapes/format/object-parts.ts';
import { membersOf } from '#shapes/place/grouping.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { changeParts } from '#xlsx/edit/markup/edit-markup.ts';
import { notAllowedOn } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import type { OtherSheet } from '#xlsx/model/workbook.ts';

/** A command on objects that can't be carried out. */
export class DrawingError extends UserFacingError {
  override name = 'DrawingError';
}

/** The part with the sheet's objects. Throws when it has none. */
export function drawingPart(
  { book }: Pick<WorkbookEditor, 'book'>,
  sheet: { readonly part: string },
): string {
  const part = book.package.has(sheet.part) ? book.package.related(sheet.part, 'drawing') : undefined;
  if (!part || !book.package.has(part)) throw new DrawingError(tr('This sheet has no objects.'));
  return part;
}

/** A worksheet, or the sheet that a chart has to itself. */
export type DrawnSheet = Sheet | OtherSheet;

/** As it is now. */
export const sheetDrawnOn = (
  editor: Pick<WorkbookEditor, 'sheet'>,
  ref: SheetRef | OtherSheet,
): DrawnSheet => (typeof ref !== 'number' && 'kind' in ref ? ref : editor.sheet(ref));

/** Whether the protection of the sheet covers its objects. */
function guardsObjects({ book }: WorkbookEditor, sheet: DrawnSheet): boolean {
  if ('cells' in sheet) return sheet.protection !== undefined && !sheet.protection.allow.objects;
  return booleanAttr(child(book.package.xml(sheet.part), 'sheetProtection'), 'objects') === true;
}

/** Changes the root of the sheet's drawing as one step of that name; `parts` are those of the workbook. */
export function editDrawing(
  editor: WorkbookEditor,
  ref: SheetRef | OtherSheet,
  label: string,
  change: (root: LosslessNode, parts: StagedParts, part: string) => void,
): void {
  const sheet = sheetDrawnOn(editor, ref);
  const part = drawingPart(editor, sheet);
  const isGuarded = guardsObjects(editor, sheet);
  editor.transact(label, () =>
    changeParts(editor, parts => {
      const before = isGuarded ? objectsOf(first(parts.read(part))!) : [];
      if (isGuarded && before.every(each => each.locked)) throw notAllowedOn(sheet);
      const root = first(parts.write(part))!;
      change(root, parts, part);
      if (isGuarded && !keepsLocked(before, objectsOf(root))) throw notAllowedOn(sheet);
    }),
  );
}

interface GuardedObject {
  readonly markup: string;
  readonly locked: boolean;
}

const objectsOf = (root: LosslessNode): readonly GuardedObject[] =>
  elements(root).map(anchor => ({
    markup: serialize(anchor),
    locked: !/^(?:0|false)$/.test(attribute(first(anchor, 'clientData'), 'fLocksWithSheet') ?? ''),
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
export function contentOf(anchor: LosslessNode): LosslessNode | undefined {
  const isDrawable = (each: LosslessNode) => drawable.has(localName(each));
  const own = elements(anchor).find(isDrawable);
  if (own) return own;
  const choices = first(anchor, 'AlternateContent');
  return ['Choice', 'Fallback']
    .flatMap(name => elements(first(choices, name) ?? anchor).filter(isDrawable))
    .at(0);
}

/** The anchors of the objects with these ids, back to front. */
export function anchorsOf(root: LosslessNode, ids: ReadonlySet<string>): readonly LosslessNode[] {
  return elements(root).filter(anchor => {
    const content = contentOf(anchor);
    return ids.has(attribute(content && ownIdentity(content), 'id') ?? '');
  });
}

export interface FoundObject {
  readonly anchor: LosslessNode;
  readonly object: LosslessNode;
  /** Those around it, the outermost first. */
  readonly groups: readonly LosslessNode[];
}

/** The objects with these ids, those within groups, too, each with what anchors it. */
export function objectsWithin(root: LosslessNode, ids: ReadonlySet<string>): readonly FoundObject[] {
  const within = (
    anchor: LosslessNode,
    object: LosslessNode,
    groups: readonly LosslessNode[],
  ): readonly FoundObject[] => {
    if (ids.has(attribute(ownIdentity(object), 'id') ?? '')) return [{ anchor, object, groups }];
    if (localName(object) !== 'grpSp') return [];
    return membersOf(object).flatMap(member => within(anchor, member, [...groups, object]));
  };
  return elements(root).flatMap(anchor => {
    const content = contentOf(anchor);
    return content ? within(anchor, content, []) : [];
  });
}

/** Takes children out of an element. */
export function removeChildren(parent: LosslessNode, gone: readonly LosslessNode[]): void {
  parent.children = parent.children.filter(each => typeof each === 'string' || !gone.includes(each));
}
