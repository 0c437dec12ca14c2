// The person's own templates on the Start screen, each with a picture of what it makes.
import { Button } from '@fluentui/react-components';
import { useEffect, useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import { KindIcon } from '#pages/workbench/frame/kind-icon.tsx';
import type { TemplateEntry } from '#shared/channels/documents/templates.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';
import { DocumentSketch } from './document-sketch.tsx';
import { Section } from './section.tsx';

/** One row; the rest follows when it is asked for, so that recent documents stay in sight. */
const firstShown = 4;

/**
 * Holds the list and whether it is unfolded; each tile fetches its own picture.
 */
export function Templates() {
  const [templates, setTemplates] = useState<readonly TemplateEntry[]>([]);
  const [isOpen, setOpen] = useState(false);
  // The list is read at mounting and again at each `templatesChanged`; a failed read keeps the
  // former one.
  useEffect(() => {
    const read = () => void kestro().request(IPC.templates, undefined).then(setTemplates, console.error);
    read();
    return kestro().on(IPC.templatesChanged, read);
  }, []);
  // Stands both for no answer yet and for no templates: either way the whole section is left out,
  // title included.
  if (templates.length === 0) return null;
  const all = (
    <Button size="small" appearance="subtle" data-choice="all templates" onClick={() => setOpen(!isOpen)}>
      {isOpen ? tr('Show Fewer') : tr('Show All')}
    </Button>
  );
  // The button comes with the fifth template. An undefined end makes `slice` take all of them. The
  // version is part of the key because a tile asks for its picture only when it is new or its path
  // changes: a new version thus makes a new tile, and with it a new request.
  return (
    <Section title={tr('Templates')} side={templates.length > firstShown && all}>
      <ul className="start-templates">
        {templates.slice(0, isOpen ? undefined : firstShown).map(template => (
          <li key={`${template.path} ${template.version}`}>
            <TemplateTile template={template} />
          </li>
        ))}
      </ul>
    </Section>
  );
}

function TemplateTile({ template: { path, name, kind } }: { readonly template: TemplateEntry }) {
  const [picture, setPicture] = useState<string | null>(null);
  useEffect(() => {
    // The sketch stands in until a picture arrives, and stays when the answer is null or the
    // request fails. An image that can't be shown sets the state back to null, with the same
    // result.
    kestro().request(IPC.templatePicture, { path }).then(setPicture, console.error);
  }, [path]);
  const use = () => void kestro().request(IPC.useTemplate, { path }).catch(console.error);
  return (
    <button type="button" title={name} data-key-tip="" data-choice={`template ${path}`} onClick={use}>
      {picture ? (
        <img src={picture} alt="" onError={() => setPicture(null)} />
      ) : (
        <DocumentSketch kind={kind} />
      )}
      <span className="template-name">
        <KindIcon kind={kind} size={18} />
        <span>{name}</span>
      </span>
    </button>
  );
}
