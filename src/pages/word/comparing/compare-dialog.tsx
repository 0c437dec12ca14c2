// Which documents are compared or combined, and what counts as a change.

import { Button } from '@fluentui/react-components';
import { useEffect, useRef, useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import { ChoiceField } from '#pages/shared/dialogs/choices.tsx';
import type { FormGroup, FormValues } from '#pages/shared/dialogs/forms/form.ts';
import { FormFields, textsOf, valuesOf } from '#pages/shared/dialogs/forms/form-fields.tsx';
import { userName } from '#pages/shared/settings/settings.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import type { ComparedContent } from '#shared/channels/documents/comparing.ts';
import { IPC } from '#shared/channels.ts';
import { toldApart } from '#shared/documents/told-apart.ts';
import { tr } from '#types/tr.ts';
import { openDocuments } from './open-documents.ts';

/**
 * A document that can be picked, whether open in the window or fetched from disk. Its content is
 * behind a function, so that listing documents costs no copying.
 */
export interface ComparedDocument {
  readonly name: string;
  readonly path?: string | undefined;
  readonly read: () => Promise<ComparedContent>;
}

export interface ChosenDocuments {
  readonly original: ComparedDocument;
  readonly revised: ComparedDocument;
  readonly values: FormValues;
}

/**
 * A switch that is on at first; the id becomes its key in the values.
 */
const on = (id: string, label: string) => ({ id, label, kind: 'switch', value: true }) as const;

/**
 * A function and not a constant, because the labels and the user's name are to be looked up when a
 * dialog opens, not when the module loads.
 */
const questions = (): readonly FormGroup[] => [
  {
    fields: [
      {
        id: 'author',
        label: tr('Changes come under the name'),
        kind: 'text',
        value: userName(),
        optional: true,
      },
      {
        id: 'level',
        label: tr('Show changes by'),
        kind: 'choice',
        value: 'word',
        choices: [
          { value: 'word', label: tr('Words') },
          { value: 'character', label: tr('Letters ¦of a word') },
        ],
      },
    ],
  },
  {
    label: tr('Compare'),
    fields: [
      on('formatting', tr('Formatting')),
      on('whiteSpace', tr('White space')),
      on('tables', tr('Tables')),
      on('headers', tr('Headers and footers')),
      on('notes', tr('Footnotes and endnotes')),
    ],
  },
];

/**
 * Takes a list from the set as it is now. Name and path are fixed at this moment.
 */
const opened = (): readonly ComparedDocument[] =>
  [...openDocuments].map(view => ({
    name: view.fileName,
    path: view.filePath,
    // The copy is made when the comparison is ordered, so it holds what the view gives then, not
    // what it held when the dialog opened.
    read: async () => kestro().copyOf({ docId: view.docId, ...(await view.copy()) }),
  }));

/**
 * Both documents are kept as positions in one list, and the answers as texts by field id. Agreeing
 * turns the positions back into documents and hands them to take together with the values.
 */
export function CompareDialog({
  view,
  title,
  take,
}: {
  readonly view: WordRooms;
  readonly title: string;
  readonly take: (chosen: ChosenDocuments) => Promise<void>;
}) {
  // Filled once, on the first render. Later the list only grows at its end, so positions that were
  // already chosen keep their meaning.
  const [documents, setDocuments] = useState(opened);
  // -1 stands for no choice. It is also what findIndex gives below when the view is not among the
  // open documents, so both cases show the same entry.
  const [original, setOriginal] = useState(-1);
  /** The document from which the dialog was opened is mostly the newer one: the other one is to be chosen. */
  const [revised, setRevised] = useState(() =>
    [...openDocuments].findIndex(each => each.docId === view.docId),
  );
  // Kept as state so that the questions are made once and not anew with each render.
  const [groups] = useState(questions);
  const [texts, setTexts] = useState(() => textsOf(groups.flatMap(group => group.fields)));
  // The value of a choice is its position as text, so the names must come back from toldApart in
  // the order of the documents, one for each.
  const choices = [
    ['-1', tr('Choose a document')] as const,
    ...toldApart(documents).map((name, at) => [String(at), name] as const),
  ];
  // Each field passes its own setter, so the file that is found is chosen in the field whose
  // button was pressed.
  const browse = async (choose: (at: number) => void) => {
    try {
      const file = await kestro().request(IPC.chooseCompared, undefined);
      if (!file) return;
      // The answer already carries the content, so read just hands it over. The new entry lands at
      // the old length: with two documents listed it gets position 2, which is what choose
      // receives.
      setDocuments([...documents, { name: file.name, path: file.path, read: async () => file }]);
      choose(documents.length);
    } catch (error) {
      await view.host.showError(error);
    }
  };
  const other = useRef<HTMLDivElement>(null);
  // Runs once after the first render and focuses the select for the original, the one that starts
  // without a choice.
  useEffect(() => other.current?.querySelector('select')?.focus(), []);
  const field = (label: string, value: number, choose: (at: number) => void) => (
    <div className="compared-document">
      <ChoiceField label={label} choices={choices} value={String(value)} choose={at => choose(Number(at))} />
      <Button aria-label={tr('Browse for “{name}”', { name: label })} onClick={() => void browse(choose)}>
        {tr('Browse…')}
      </Button>
    </div>
  );
  const values = valuesOf(
    groups.flatMap(group => group.fields),
    texts,
  );
  // The dialog is valid only with two different positions of 0 or more, which is what the non-null
  // assertions in agree rest on.
  return (
    <AskedDialog
      view={view}
      title={title}
      valid={original >= 0 && revised >= 0 && original !== revised}
      agree={() => take({ original: documents[original]!, revised: documents[revised]!, values })}
    >
      <div ref={other}>{field(tr('Original document'), original, setOriginal)}</div>
      {field(tr('Revised document'), revised, setRevised)}
      <FormFields
        groups={groups}
        texts={texts}
        change={(id, text) => setTexts(new Map(texts).set(id, text))}
      />
    </AskedDialog>
  );
}
