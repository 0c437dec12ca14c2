// Asks where a cell's link leads.
import { Button, Field, Input } from '@fluentui/react-components';
import { useState } from 'react';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import { ChoiceField } from '#pages/shared/dialogs/choices.tsx';
import type { SheetView } from '#pages/sheet/view/sheet-view.ts';
import type { AskedLink } from '#pages/sheet/worker/actions/links.ts';
import { tr } from '#types/tr.ts';

/**
 * The link is fetched before the dialog opens, because the fields of `LinkDialog` take their
 * starting values from it on the first render only.
 */
export async function openLinkDialog(view: SheetView): Promise<void> {
  const link = await view.client.run('linkToAsk');
  view.openDialog(() => <LinkDialog view={view} link={link} />);
}

type Kind = 'page' | 'place' | 'mail';

const kinds: readonly (readonly [Kind, string])[] = [
  ['page', tr('Web page or file')],
  ['place', tr('Place in this workbook')],
  ['mail', tr('E-mail address')],
];

function LinkDialog({ view, link }: { readonly view: SheetView; readonly link: AskedLink }) {
  const { address = '', location = '' } = link;
  const isMail = address.startsWith('mailto:');
  // An address wins over a location. A new link with neither starts as a web page or file.
  const [kind, setKind] = useState<Kind>(!address && location ? 'place' : isMail ? 'mail' : 'page');
  // The `mailto:` prefix is hidden from the person here and put back by `addressOf`, so an
  // untouched mail address comes out as it went in.
  const [target, setTarget] = useState(address ? address.replace(/^mailto:/, '') : location);
  const [text, setText] = useState(link.text);
  const [tip, setTip] = useState(link.tip ?? '');
  // Exactly one of `location` and `address` is sent, by the kind chosen at the end and not by what
  // the link was before. `#Sheet2!A1` goes out as `Sheet2!A1`, and an empty tip is left out of the
  // edit.
  const put = () => {
    const typed = target.trim();
    const place =
      kind === 'place' ? { location: typed.replace(/^#/, '') } : { address: addressOf(kind, typed) };
    return view.client.edit({ op: 'set_link', ...place, ...(tip && { tip }), text: text.trim() });
  };
  // `AskedDialog` closes nothing here, as this button isn't its agreement: the dialog is closed by
  // hand, then the edit runs through `view.do`.
  const remove = () => {
    view.openDialog(undefined);
    view.do(view.client.edit({ op: 'remove_links', withLook: true }));
  };
  return (
    <AskedDialog
      view={view}
      title={link.isNew ? tr('Insert Link') : tr('Edit Link')}
      valid={target.trim() !== ''}
      agree={put}
      others={!link.isNew && <Button onClick={remove}>{tr('Remove Link')}</Button>}
    >
      <Field label={tr('Text to display')}>
        <Input value={text} onChange={(_, { value }) => setText(value)} />
      </Field>
      <ChoiceField label={tr('Link to')} choices={kinds} value={kind} choose={setKind} />
      <Field
        label={kind === 'place' ? tr('Cells or name') : tr('Address')}
        hint={kind === 'place' ? tr('Such as Sheet2!A1') : undefined}
      >
        <Input autoFocus value={target} onChange={(_, { value }) => setTarget(value)} />
      </Field>
      <Field label={tr('Tip when pointing at it')}>
        <Input value={tip} onChange={(_, { value }) => setTip(value)} />
      </Field>
    </AskedDialog>
  );
}

/** What looks like the name of a site is one; all else is a file or an address as it stands. */
function addressOf(kind: Kind, typed: string): string {
  if (kind === 'mail') return `mailto:${typed}`;
  return /^(?:www\.|[\w-]+\.(?:com|org|net|edu|gov|io|de|uk|fr|eu)(?:\/|$))/i.test(typed)
    ? `https://${typed}`
    : typed;
}
