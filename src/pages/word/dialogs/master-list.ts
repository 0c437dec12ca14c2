// The person's own list of sources, from which all documents can take some.
import { useEffect, useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import type { BibliographySource } from '#docx/edit/references/citations/source.ts';
import { withNewSource } from '#docx/edit/references/citations/source-list.ts';
import type { ViewHost } from '#pages/shared/document-view.ts';
import type { SourceList } from '#shared/channels/documents/word-stores.ts';
import { IPC } from '#shared/channels.ts';
import { textForPerson } from '#shared/text-for-person.ts';
import { tr } from '#types/tr.ts';

/** New sources stand in the person's own list as well. */
export async function keepSource(source: BibliographySource): Promise<void> {
  const { xml } = await kestro().request(IPC.masterSources, undefined);
  await kestro().request(IPC.saveMasterSources, { xml: withNewSource(xml, source) });
}

export interface MasterList {
  /** Nothing until the list was read, and where it can't be: what nobody has seen isn't replaced. */
  readonly xml: string | undefined;
  /** Empty for the usual one. */
  readonly name: string;
  /** Why it couldn't be read. */
  readonly trouble: string;
  keep(changed: (list: string) => string): Promise<void>;
  /** Another file is the master list from then on. Tells whether the person chose one. */
  browse(): Promise<boolean>;
}

/** As the file has it when the dialog opens. */
export function useMasterList(host: Pick<ViewHost, 'showError'>): MasterList {
  const [xml, setXml] = useState<string>();
  const [name, setName] = useState('');
  const [trouble, setTrouble] = useState('');
  const show = (list: SourceList) => {
    setXml(list.xml ?? '');
    setName(list.name);
    setTrouble('');
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: read once, when the dialog opens
  useEffect(() => {
    void kestro()
      .request(IPC.masterSources, undefined)
      .then(show, error => setTrouble(textForPerson(error, tr('The master list couldn’t be read.'))));
  }, []);
  return {
    xml,
    name,
    trouble,
    async keep(changed) {
      if (xml === undefined) return;
      const text = changed(xml);
      try {
        await kestro().request(IPC.saveMasterSources, { xml: text });
        setXml(text);
      } catch (error) {
        await host.showError(error);
      }
    },
    async browse() {
      try {
        const list = await kestro().request(IPC.browseMasterSources, undefined);
        if (list) show(list);
        return list !== null;
      } catch (error) {
        await host.showError(error);
        return false;
      }
    },
  };
}
