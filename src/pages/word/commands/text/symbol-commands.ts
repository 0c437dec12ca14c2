// Characters that keyboards don't have.
import { createElement } from 'react';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { specialCharacters } from '#pages/shared/dialogs/symbol-choices.ts';
import { type ChosenSymbol, SymbolDialog } from '#pages/shared/dialogs/symbol-dialog.tsx';
import { apply, editable } from '#pages/word/commands/command-list.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { codeOrCharacter } from '#types/character-codes.ts';
import { tr } from '#types/tr.ts';

/**
 * The ids before the last two come from the list that symbolCommands also spreads into its rows,
 * so those stay in step by themselves. The last two are written by hand and have to match ids in
 * that table.
 */
export const specialMenu = [...specialCharacters.map(({ id }) => id), '', 'symbol.byCode', 'symbol.exchange'];

function openSymbols(view: WordEditor): void {
  // Whatever fields the chosen symbol has go into the record beside the op, not just its text.
  const take = (symbol: ChosenSymbol) => view.apply({ op: 'insert_symbol', ...symbol });
  view.openDialog(() => createElement(SymbolDialog, { view, take }));
}

function askForCode(view: WordEditor): void {
  const code = {
    id: 'code',
    label: tr('Unicode number, such as 20AC for €'),
    kind: 'text',
    value: '',
  } as const;
  openForm(view, tr('Character by Number'), [{ fields: [code] }], ({ code = '' }) => {
    // A single character gets a zero in front: " 9 " is trimmed to "9" and looked up as "09",
    // while "20AC" goes through as it is. If nothing is found, the text stays unchanged.
    const found = codeOrCharacter(String(code).trim().padStart(2, '0'));
    if (found) view.apply({ op: 'insert_symbol', text: found.text });
  });
}

export const symbolCommands = commandTable(editable, [
  {
    id: 'insert.symbol',
    label: tr('Symbol'),
    icon: 'Symbols',
    // The text comes from whoever runs the command; without one nothing is inserted.
    run: ({ view }, text) => (text ? view.apply({ op: 'insert_symbol', text }) : undefined),
  },
  ...specialCharacters.map(({ text, ...row }) => ({ ...row, run: apply({ op: 'insert_symbol', text }) })),
  { id: 'symbol.more', label: tr('More Symbols…'), run: ({ view }) => openSymbols(view) },
  { id: 'symbol.byCode', label: tr('Character by Number…'), run: ({ view }) => askForCode(view) },
  {
    id: 'symbol.exchange',
    label: tr('Number to Character and Back'),
    shortcut: 'Alt+X',
    run: apply({ op: 'exchange_code' }),
  },
]);
