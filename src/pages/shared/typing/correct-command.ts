// Whether what people type is put right, in all documents alike.
import { type CommandTable, commandTable } from '#pages/shared/commands/command-table.ts';
import { tr } from '#types/tr.ts';
import { isCorrecting, setCorrecting } from './corrections.ts';

interface TypedInto {
  readonly readOnly: boolean;
  tellFrame(): void;
}

export const correctCommands: CommandTable<TypedInto> = commandTable(
  (view: TypedInto) => ({ view }),
  [
    {
      id: 'typing.correct',
      label: tr('Correct as You Type'),
      icon: 'TextGrammarCheckmark',
      // The check mark comes from the stored setting that all documents share, not from this view;
      // a read-only view merely can't switch it.
      now: ({ view }) => ({ enabled: !view.readOnly, checked: isCorrecting() }),
      run({ view }) {
        // The setting changes first, so whoever asks for the state because of `tellFrame` gets the
        // new one.
        setCorrecting(!isCorrecting());
        view.tellFrame();
      },
    },
  ],
);
