// Protects sheets and the structure of workbooks, and takes the protection away again.
import { attribute, attributeEntries } from '#core/lossless/attributes.ts';
import { putChild, removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { newPasswordHashAsync, type ProtectionHash } from '#core/password-hash/protection.ts';
import { attrIfAny, child, numberAttr } from '#core/xml/node.ts';
import { tr } from '#types/tr.ts';
import { editPart, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type ProtectionOption, protectionOptions, type SheetRef } from '#xlsx/model/sheet.ts';
import { readSheetProtection, usuallyAllowed } from '#xlsx/read/protection.ts';
import { storedShell } from '#xlsx/read/sheet-shell.ts';
import { ProtectionError } from './may-edit.ts';
import { verifyPassword } from './verify-password.ts';

/**
 * Both unprotect functions throw this before they start a transaction, so a wrong password leaves
 * the workbook unchanged.
 */
const wrongPassword = () =>
  new ProtectionError(tr('The password is not correct. Check that Caps Lock is off, then try again.'));

/** Locked cells can't be changed from then on, and only what is allowed can be done beside typing. */
export async function protectSheet(
  editor: WorkbookEditor,
  ref: SheetRef,
  { password, allow }: { readonly password?: string; readonly allow: readonly ProtectionOption[] },
): Promise<void> {
  // Hashing is asynchronous and the transaction's callback is not, so the hash has to be ready
  // first. An empty password counts as none: the spread of `undefined` below adds no attributes.
  const hash = password ? await newPasswordHashAsync(password) : undefined;
  editor.closeRanges(ref);
  editor.transact(tr('Protect Sheet'), () => {
    editSheetMarkup(editor, ref, root => {
      // An element that is already there lends its name, prefix included; otherwise the name is
      // formed in the root's namespace.
      const name = first(root, 'sheetProtection')?.name ?? sameNamespace(root, 'sheetProtection');
      // Nothing but the name comes from the old element, so an earlier password or lock isn't
      // carried over.
      const made = create(name, { ...hash, sheet: 1, ...locks(allow) });
      setChild(root, made);
      return true;
    });
    // Has to follow the markup edit, since it takes the protection from what was just stored.
    readAgain(editor, ref);
  });
}

/** Only what differs from the usual is written, but for objects and scenarios, which are named when locked. */
function locks(allow: readonly ProtectionOption[]): Record<string, number | undefined> {
  // 1 locks and 0 allows. A usually allowed option missing from `allow` gives 1, a usually locked
  // one found in it gives 0, and agreement with the usual gives `undefined`.
  const lock = (option: ProtectionOption) => {
    const isAllowed = allow.includes(option);
    return isAllowed === usuallyAllowed.includes(option) ? undefined : isAllowed ? 0 : 1;
  };
  return Object.fromEntries(protectionOptions.map(option => [option, lock(option)]));
}

/** Throws a `ProtectionError` for a wrong password. */
export async function unprotectSheet(editor: WorkbookEditor, ref: SheetRef, password = ''): Promise<void> {
  // A sheet without protection is left alone without an error, whatever password was given.
  const { protection } = editor.sheet(ref);
  if (!protection) return;
  // Protection without a password has no verifier, and then any password matches.
  if (!(await verifyPassword(protection.password, password))) throw wrongPassword();
  editor.transact(tr('Unprotect Sheet'), () => {
    editSheetMarkup(editor, ref, root => {
      removeChildren(root, 'sheetProtection');
      return true;
    });
    readAgain(editor, ref);
  });
}

/**
 * Reads the protection back from the stored markup instead of building it from the arguments, so
 * model and markup can't disagree. Without a shell the sheet counts as unprotected.
 */
function readAgain(editor: WorkbookEditor, ref: SheetRef): void {
  const shell = storedShell(editor.book.package, editor.sheet(ref).part);
  editor.changeSheet(ref, { protection: shell && readSheetProtection(shell) });
}

/** Opens the ranges of those names that have this password; false when none has. */
export async function unlockEditRanges(
  editor: WorkbookEditor,
  ref: SheetRef,
  names: readonly string[],
  password: string,
): Promise<boolean> {
  // Collected first and opened together, so a `ProtectionError` from one check leaves all of these
  // ranges closed.
  const opened: string[] = [];
  for (const { name, password: stored } of editor.sheet(ref).protection?.ranges ?? []) {
    // The cheap tests stand before the hashing, which can take many rounds. A range without a
    // stored password is skipped, and several ranges may share one password.
    if (names.includes(name) && stored && (await verifyPassword(stored, password))) opened.push(name);
  }
  if (opened.length > 0) editor.openRanges(ref, opened);
  return opened.length > 0;
}

/** No sheets can be added, deleted, renamed, moved or hidden from then on. */
export async function protectWorkbook(editor: WorkbookEditor, password?: string): Promise<void> {
  const hash = password ? await newPasswordHashAsync(password) : undefined;
  editor.transact(tr('Protect Workbook'), () => {
    editPart(editor, editor.book.part, root => {
      const old = first(root, 'workbookProtection');
      // Both spellings of a true XML boolean count. A missing attribute becomes an empty string
      // and so means unlocked.
      const locksWindows = ['1', 'true'].includes(attribute(old, 'lockWindows') ?? '');
      // The window lock and the revision attributes are taken over from the old element; its
      // workbook password is not.
      const made = create(old?.name ?? sameNamespace(root, 'workbookProtection'), {
        ...workbookHash(hash),
        lockStructure: 1,
        lockWindows: locksWindows ? 1 : undefined,
        ...revisionLocks(old),
      });
      setChild(root, made);
      return true;
    });
  });
}

/** Throws a `ProtectionError` for a wrong password. */
export async function unprotectWorkbook(editor: WorkbookEditor, password = ''): Promise<void> {
  const { package: source, part } = editor.book;
  const node = child(source.xml(part), 'workbookProtection');
  if (!node) return;
  const hashValue = attrIfAny(node, 'workbookHashValue');
  const legacy = attrIfAny(node, 'workbookPassword');
  // `false` when neither kind of hash is stored, and then no password is asked for. Otherwise the
  // workbook's attribute names are mapped to those `verifyPassword` expects.
  const stored = (hashValue !== undefined || legacy !== undefined) && {
    hashValue,
    legacy,
    algorithmName: attrIfAny(node, 'workbookAlgorithmName'),
    saltValue: attrIfAny(node, 'workbookSaltValue'),
    spinCount: numberAttr(node, 'workbookSpinCount'),
  };
  if (stored && !(await verifyPassword(stored, password))) throw wrongPassword();
  editor.transact(tr('Unprotect Workbook'), () => {
    editPart(editor, part, root => {
      const old = first(root, 'workbookProtection');
      const rest = revisionLocks(old);
      // Structure and window locks go. If revision attributes remain, an element with just those
      // takes the old one's place; otherwise there is nothing to keep.
      const kept = old && Object.keys(rest).length > 0 ? create(old.name, rest) : undefined;
      putChild(root, 'workbookProtection', kept);
      return true;
    });
  });
}

/**
 * Prefixes the names for the workbook's element: `hashValue` becomes `workbookHashValue`, which
 * `unprotectWorkbook` looks for. Without a hash the record is empty.
 */
function workbookHash(hash: ProtectionHash | undefined): Record<string, string> {
  const named = Object.entries(hash ?? {}).map(([name, value]) => [
    `workbook${name[0].toUpperCase()}${name.slice(1)}`,
    value,
  ]);
  return Object.fromEntries(named);
}

/** The protection of a shared workbook's history is another one. */
function revisionLocks(old: LosslessNode | undefined): Record<string, string> {
  // `lockRevision` is named separately because it lacks the prefix the others share.
  const kept = [...attributeEntries(old)].filter(
    ([name]) => name.startsWith('revisions') || name === 'lockRevision',
  );
  return Object.fromEntries(kept);
}
