// Asks where a link leads, alike in every editor: out of the document, or to a place in it.
import { movedLink } from '#core/linked-files/moved-document.ts';
import { completeAddress } from '#types/complete-address.ts';
import { tr } from '#types/tr.ts';
import type { FormField } from './forms/form.ts';
import { type OpeningView, openForm } from './forms/open-form.ts';

export interface AskedLink {
  /** Whether there is none yet. */
  readonly isNew: boolean;
  readonly address: string;
  /** Where it leads within the document; empty for an address. */
  readonly place: string;
  /** The places that there are; `cells` are typed, or pointed at. */
  readonly places: readonly { readonly value: string; readonly label: string }[] | 'cells';
  /** What shows; it isn't asked for without it. */
  readonly text?: string;
  /** Likewise what shows while somebody points at the link. */
  readonly tip?: string;
}

export interface TakenLink {
  readonly to: { readonly address: string } | { readonly place: string };
  readonly text: string;
  readonly tip: string;
}

interface LinkingView extends OpeningView {
  readonly filePath: string | undefined;
  /** Relative addresses in the content count from the folder of this file, until the document is opened again. */
  readonly addressedFrom: string | null;
}

export function openLink(
  view: LinkingView,
  link: AskedLink,
  take: (link: TakenLink) => unknown,
  remove: () => unknown,
): void {
  const { isNew, places, text, tip } = link;
  // A person sees and types addresses as they count from the file that the document is saved in now.
  const { filePath: file = null, addressedFrom } = view;
  const shown = movedLink(link.address, addressedFrom, file);
  const address = shown ?? link.address;
  const first = places === 'cells' ? '' : (places[0]?.value ?? '');
  const place = link.place || first;
  const to = link.place ? 'place' : 'address';
  const hasPlaces = places === 'cells' || places.length > 0;
  const typed = (id: string, label: string, value: string | undefined): readonly FormField[] =>
    value === undefined ? [] : [{ id, label, kind: 'text', value, optional: true, isWide: true }];
  const fields: readonly FormField[] = [
    ...(hasPlaces ? [{ ...linkTo, value: to }] : []),
    {
      id: 'address',
      label: tr('Web page, file or e-mail address'),
      kind: 'text',
      value: address,
      isWide: true,
      when: values => (values.to ?? to) === 'address',
    },
    {
      id: 'place',
      label: places === 'cells' ? tr('Cells or name, such as Sheet2!A1') : tr('Place'),
      ...(places === 'cells'
        ? { kind: 'range' as const, value: place }
        : { kind: 'choice' as const, value: place, choices: places }),
      isWide: true,
      when: values => values.to === 'place',
    },
    ...typed('text', tr('Text to display'), text),
    ...typed('tip', tr('Tip when pointing at it'), tip),
  ];
  openForm(
    view,
    isNew ? tr('Insert Link') : tr('Edit Link'),
    [{ fields }],
    changed => {
      const now = { to, address, place, text, tip, ...changed };
      const typed = completeAddress(now.address);
      const isAsShown = shown !== undefined && now.address === shown;
      const stored = isAsShown ? link.address : movedLink(typed, file, addressedFrom);
      return take({
        to: now.to === 'place' ? { place: now.place } : { address: stored ?? typed },
        text: (stored && now.text === '' ? typed : now.text) ?? '',
        tip: now.tip ?? '',
      });
    },
    isNew ? undefined : { label: tr('Remove Link'), run: remove },
  );
}

const linkTo = {
  id: 'to',
  label: tr('Link to'),
  kind: 'choice',
  isWide: true,
  choices: [
    { value: 'address', label: tr('Web page, file or e-mail address') },
    { value: 'place', label: tr('Place in this document') },
  ],
} as const;
