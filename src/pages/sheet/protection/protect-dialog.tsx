// Asks what may still be done on a protected sheet, and for a password.
import { Checkbox, Field, Input } from '@fluentui/react-components';
import { useState } from 'react';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import { PasswordAgain } from '#pages/shared/dialogs/password-again.tsx';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { tr } from '#types/tr.ts';
import type { ProtectionOption } from '#xlsx/model/sheet.ts';

/**
 * Asks for the actions that a protected sheet still allows, and for an optional password, then
 * sends both with the `protectSheet` command. This list drives the checkboxes, in the order shown,
 * and its ids are what the command receives. The dialog keeps the ticked ids and the password in
 * its own state, so nothing changes on the sheet until somebody agrees.
 */
const options: readonly (readonly [ProtectionOption, string])[] = [
  ['selectLockedCells', tr('Select locked cells')],
  ['selectUnlockedCells', tr('Select unlocked cells')],
  ['formatCells', tr('Format cells')],
  ['formatColumns', tr('Format columns')],
  ['formatRows', tr('Format rows')],
  ['insertColumns', tr('Insert columns')],
  ['insertRows', tr('Insert rows')],
  ['insertHyperlinks', tr('Insert links')],
  ['deleteColumns', tr('Delete columns')],
  ['deleteRows', tr('Delete rows')],
  ['sort', tr('Sort')],
  ['autoFilter', tr('Use filters')],
  ['pivotTables', tr('Use PivotTables')],
  ['objects', tr('Edit objects')],
  ['scenarios', tr('Edit scenarios')],
];

export function openProtectDialog(view: SheetEditor): void {
  view.openDialog(() => <ProtectDialog view={view} />);
}

function ProtectDialog({ view }: { readonly view: SheetEditor }) {
  // Empty means no password: the command then gets `allow` alone, without a `password` key.
  const [password, setPassword] = useState('');
  const [again, setAgain] = useState('');
  // At first only selecting is allowed. A ticked option is added at the end and an unticked one
  // filtered out, so the order follows the clicks and not the list above.
  const [allow, setAllow] = useState<readonly ProtectionOption[]>([
    'selectLockedCells',
    'selectUnlockedCells',
  ]);
  // Both texts start empty and therefore equal, so the dialog can be agreed to at once. After
  // "abc" is typed, it is valid again only when the second input holds "abc" too.
  return (
    <AskedDialog
      view={view}
      title={tr('Protect Sheet')}
      width={460}
      valid={password === again}
      agree={() => view.client.run('protectSheet', { allow, ...(password && { password }) })}
    >
      <Field label={tr('Password to take the protection away (optional)')}>
        <Input autoFocus type="password" value={password} onChange={(_, { value }) => setPassword(value)} />
      </Field>
      {password !== '' && <PasswordAgain password={password} again={again} set={setAgain} />}
      <span>{tr('Everybody may still')}</span>
      <div className="protect-options">
        {options.map(([option, label]) => (
          <Checkbox
            key={option}
            label={label}
            checked={allow.includes(option)}
            onChange={(_, { checked }) =>
              setAllow(checked ? [...allow, option] : allow.filter(each => each !== option))
            }
          />
        ))}
      </div>
    </AskedDialog>
  );
}
