// The edits of who may change a document.
import { oneOf, requireString } from '#core/checks/value-checks.ts';
import { always, kind } from '#docx/edit/records/edit-kind.ts';
import { tr } from '#types/tr.ts';
import { protectDocument, unprotectDocument } from './protect.ts';
import type { Protection } from './protection.ts';

/** None repeats: that would take the password along. */
export const protectionKinds = {
  protect: kind<{ readonly mode: Protection; readonly password: string }>({
    fields: { mode: oneOf('readOnly', 'comments', 'trackedChanges', 'forms'), password: requireString },
    // The label is a function, so tr runs when a step needs its name and not once while this
    // module loads.
    step: () => tr('Restrict Editing'),
    command: ({ mode, password }) => protectDocument(mode, password),
    anywhere: always,
    help: 'Lets others only read, comment, change with tracking, or fill in forms, until somebody gives the password.',
  }),
  unprotect: kind<{ readonly password: string }>({
    fields: { password: requireString },
    // Stopping is itself an edit of a protected document, which is why only this one of the two
    // kinds carries liftsProtection. A wrong password makes the command throw before it touches
    // the settings part, so the protection stays.
    step: () => tr('Stop Protection'),
    command: ({ password }) => unprotectDocument(password),
    liftsProtection: true,
    anywhere: always,
    help: 'Ends such a protection; takes its password.',
  }),
};
