// Protects a document against edits, with or without a password, and lifts the protection again.
import { passwordMatches, type StoredWordProtection, wordPasswordHash } from '#core/password-hash/word.ts';
import { attrIfAny, child, type XmlNode } from '#core/xml/node.ts';
import { writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { setSetting } from '#docx/edit/review/track-setting.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { relatedRoot } from '#docx/read/scope.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { Protection } from './protection.ts';

/** How a protection keeps its password, in the order in which it is written. */
function hashAttributes(password: string): Readonly<Record<string, string>> {
  const { hash, salt, spinCount } = wordPasswordHash(password);
  return {
    cryptProviderType: 'rsaAES',
    cryptAlgorithmClass: 'hash',
    cryptAlgorithmType: 'typeAny',
    cryptAlgorithmSid: '14',
    cryptSpinCount: String(spinCount),
    hash,
    salt,
  };
}

/** From now on only edits of that kind are possible. Without a password anybody can lift the protection. */
export const protectDocument =
  (mode: Protection, password: string): WordCommand =>
  edit => {
    const settings = writeMainPart(edit, 'settings');
    const secret = password === '' ? {} : hashAttributes(password);
    setSetting(settings, 'documentProtection', { edit: mode, enforcement: 1, ...secret });
    return undefined;
  };

const storedProtection = ({ package: pkg, part }: WordDocumentModel): XmlNode | undefined =>
  child(relatedRoot(pkg, part, 'settings'), 'documentProtection');

/** Whether lifting the protection takes a password. */
export const asksPassword = (model: WordDocumentModel): boolean =>
  secretOf(storedProtection(model)).hash !== undefined;

/** The attributes have one name in files of older programs and another in strict ones. */
function secretOf(protection: XmlNode | undefined): StoredWordProtection {
  const read = (...names: string[]) =>
    names.map(name => attrIfAny(protection, name)).find(value => value !== undefined);
  const [hash, salt] = [read('hash', 'hashValue'), read('salt', 'saltValue')];
  const [rounds, sid] = [read('cryptSpinCount', 'spinCount'), read('cryptAlgorithmSid')];
  const algorithmName = read('algorithmName');
  return {
    ...(hash && { hash }),
    ...(salt && { salt }),
    ...(rounds && { spinCount: Number(rounds) }),
    ...(algorithmName && { algorithmName }),
    ...(sid && { algorithmSid: Number(sid) }),
  };
}

/** Everybody may edit again. Fails when the password isn't the one that the document was protected with. */
export const unprotectDocument =
  (password: string): WordCommand =>
  edit => {
    if (!passwordMatches(password, secretOf(storedProtection(edit.document.model)))) {
      throw new UserFacingError(
        tr('The password is incorrect. Check that Caps Lock is off, then try again.'),
      );
    }
    setSetting(writeMainPart(edit, 'settings'), 'documentProtection', undefined);
    return undefined;
  };
