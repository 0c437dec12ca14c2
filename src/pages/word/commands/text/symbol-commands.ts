// Characters that keyboards don't have.
import { createElement } from 'react';
import { codeOrCharacter } from '#docx/edit/typing/character-codes.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { type ChosenSymbol, SymbolDialog } from '#pages/shared/dialogs/symbol-dialog.tsx';
import { apply, editable } from '#pages/word/commands/command-list.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { tr } from '#types/tr.ts';

export const specialCharacters = [
  ...['nbsp', 'hyphen', 'softHyphen', 'emDash', 'enDash'].map(id => `symbol.${id}`),
  '',
  'symbol.byCode',
  'symbol.exchange',
];

function openSymbols(view: WordEditor): void {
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
    const found = codeOrCharacter(String(code).trim().padStart(2, '0'));
    if (found) view.apply({ op: 'insert_symbol', text: found.text });
  });
}

const special = (id: string, label: string, text: string, shortcut?: string) => ({
  id: `symbol.${id}`,
  label,
  shortcut,
  run: apply({ op: 'insert_symbol', text }),
});

export const symbolCommands = commandTable(editable, [
  {
    id: 'insert.symbol',
    label: tr('Symbol'),
    icon: 'Symbols',
    run: ({ view }, text) => (text ? view.apply({ op: 'insert_symbol', text }) : undefined),
  },
  special('nbsp', tr('Nonbreaking Space'), '\u00a0', 'Mod+Shift+Space'),
  special('hyphen', tr('Nonbreaking Hyphen'), '\u2011', 'Mod+Shift+_'),
  special('softHyphen', tr('Optional Hyphen'), '\u00ad'),
  special('emDash', tr('Em Dash'), '—'),
  special('enDash', tr('En Dash'), '–'),
  { id: 'symbol.more', label: tr('More Symbols…'), run: ({ view }) => openSymbols(view) },
  { id: 'symbol.byCode', label: tr('Character by Number…'), run: ({ view }) => askForCode(view) },
  {
    id: 'symbol.exchange',
    label: tr('Number to Character and Back'),
    shortcut: 'Alt+X',
    run: apply({ op: 'exchange_code' }),
  },
]);
