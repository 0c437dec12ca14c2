// The person's own templates on the Start screen, each with a picture of what it makes.
import { Button } from '@fluentui/react-components';
import { useEffect, useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import { KindIcon } from '#pages/workbench/frame/kind-icon.tsx';
import { useWorkbench } from '#pages/workbench/frame/use-workbench.ts';
import type { TemplateEntry } from '#shared/channels/templates.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';
import { DocumentSketch } from './document-sketch.tsx';
import { Section } from './section.tsx';

export function Templates() {
  const workbench = useWorkbench();
  const [templates, setTemplates] = useState<readonly TemplateEntry[]>([]);
  useEffect(() => {
    const read = () => void kestro().request(IPC.templates, undefined).then(setTemplates, console.error);
    read();
    return kestro().on(IPC.templatesChanged, read);
  }, []);
  const browse = (
    <Button
      size="small"
      appearance="subtle"
      data-choice="file.newFromTemplate"
      onClick={() => workbench.runCommand('file.newFromTemplate')}
    >
      {tr('Browse…')}
    </Button>
  );
  return (
    <Section title={tr('Templates')} side={browse}>
      {templates.length === 0 && (
        <p className="start-empty">
          {tr('Keep a document as a template with File ▸ Save as Template…, and it appears here.')}
        </p>
      )}
      <ul className="start-templates">
        {templates.map(template => (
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
