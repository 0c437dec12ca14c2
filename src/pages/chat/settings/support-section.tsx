// Settings ▸ Support: a message to the people behind the service.
import { Button } from '@fluentui/react-components';
import { useRef, useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import { Icon } from '#pages/shared/icons/icon.tsx';
import type { SettingsSection } from '#pages/shared/settings/settings-section.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';
import { FormEditor } from './form-editor.tsx';

export const supportSection: SettingsSection = {
  id: 'support',
  title: tr('Support'),
  icon: 'PersonSupport',
  body: SupportPage,
  needsAccountService: true,
};

const keyOf = ({ name, size, lastModified }: File) => `${name} ${size} ${lastModified}`;

function SupportPage() {
  const [files, setFiles] = useState<readonly File[]>([]);
  const [sent, setSent] = useState(0);
  const [isSent, setIsSent] = useState(false);
  const picker = useRef<HTMLInputElement>(null);
  const send = async (subject: string, message: string) => {
    const read = files.map(async file => ({
      name: file.name,
      bytes: new Uint8Array(await file.arrayBuffer()),
    }));
    await kestro().request(IPC.writeToSupport, { subject, message, files: await Promise.all(read) });
    setIsSent(true);
  };
  return (
    <div className="chat-connect">
      <p>
        {tr(
          'Your message goes to support together with the version of kestro and of your system. Nothing else is sent.',
        )}
      </p>
      {isSent && <p role="status">{tr('Your message was sent. The answer comes by mail.')}</p>}
      <FormEditor
        key={sent}
        title={tr('Write to Support')}
        saveLabel={tr('Send')}
        groups={[
          {
            fields: [
              { id: 'subject', label: tr('Subject'), kind: 'text', value: '', isWide: true },
              { id: 'message', label: tr('What happened?'), kind: 'text', value: '', lines: 8 },
            ],
          },
        ]}
        save={({ subject, message }) => send(String(subject), String(message))}
        close={() => {
          setFiles([]);
          setSent(sent + 1);
        }}
      >
        <input
          ref={picker}
          type="file"
          multiple
          hidden
          onChange={({ currentTarget }) => {
            const added = [...files, ...(currentTarget.files ?? [])];
            setFiles([...new Map(added.map(file => [keyOf(file), file])).values()]);
            // The same file can be chosen again after it was taken off.
            currentTarget.value = '';
          }}
        />
        <div className="chat-buttons">
          <Button size="small" onClick={() => picker.current?.click()}>
            {tr('Attach Files…')}
          </Button>
          {files.map(file => (
            <button
              key={keyOf(file)}
              type="button"
              className="chat-file"
              aria-label={tr('Leave {name} out', { name: file.name })}
              onClick={() => setFiles(files.filter(other => other !== file))}
            >
              <span>{file.name}</span> <Icon name="Dismiss" />
            </button>
          ))}
        </div>
      </FormEditor>
    </div>
  );
}
