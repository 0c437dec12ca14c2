// Characters that keyboards don't have.
import { createElement } from 'react';
import { codeOrCharacter } from '#docx/edit/typing/character-codes.ts';
import { command } from '#pages/shared/commands/command.ts';
import type { Choice } from '#pages/shared/commands/ribbon.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { CommandArea } from '#pages/word/commands/command-list.ts';
import { type ChosenSymbol, SymbolDialog } from '#pages/word/dialogs/symbol-dialog.tsx';
import type { WordView } from '#pages/word/view/word-view.ts';
import { tr } from '#types/tr.ts';

const signs = '€£¥©®™§¶†‡•…–—‹›«»°±×÷≠≈≤≥∞√∑∏∫∂∆µπΩαβγδλφ½¼¾¹²³←↑→↓↔✓✗★☐☑';

export const symbolChoices: readonly Choice[] = [...signs].map(value => ({ value, label: value }));

export const specialCharacters = [
  ...['nbsp', 'hyphen', 'softHyphen', 'emDash', 'enDash'].map(id => `symbol.${id}`),
  '',
  'symbol.more',
  'symbol.byCode',
  'symbol.exchange',
];

function askForCode(view: WordView, put: (text: string) => void): void {
  const code = {
    id: 'code',
    label: tr('Unicode number, such as 20AC for €'),
    kind: 'text',
    value: '',
  } as const;
  openForm(view, tr('Character by Number'), [{ fields: [code] }], ({ code = '' }) => {
    const found = codeOrCharacter(String(code).trim().padStart(2, '0'));
    if (found) put(found.text);
  });
}

export const symbolCommands: CommandArea = view => {
  const enabled = !view.readOnly;
  const put = (text: string) => view.apply({ op: 'insert_symbol', text });
  const special = (id: string, label: string, text: string, shortcut?: string) =>
    command(`symbol.${id}`, label, () => put(text), { enabled, ...(shortcut && { shortcut }) });
  return [
    command(
      'insert.symbol',
      tr('Symbol'),
      value => {
        if (value) put(value);
      },
      { icon: 'Symbols', enabled },
    ),
    special('nbsp', tr('Nonbreaking Space'), '\u00a0', 'Mod+Shift+Space'),
    special('hyphen', tr('Nonbreaking Hyphen'), '\u2011', 'Mod+Shift+_'),
    special('softHyphen', tr('Optional Hyphen'), '\u00ad'),
    special('emDash', tr('Em Dash'), '—'),
    special('enDash', tr('En Dash'), '–'),
    command(
      'symbol.more',
      tr('More Symbols…'),
      () => {
        const take = (symbol: ChosenSymbol) => view.apply({ op: 'insert_symbol', ...symbol });
        view.openDialog(() => createElement(SymbolDialog, { view, take }));
      },
      { enabled },
    ),
    command('symbol.byCode', tr('Character by Number…'), () => askForCode(view, put), { enabled }),
    command(
      'symbol.exchange',
      tr('Number to Character and Back'),
      () => view.apply({ op: 'exchange_code' }),
      { enabled, shortcut: 'Alt+X' },
    ),
  ];
};
