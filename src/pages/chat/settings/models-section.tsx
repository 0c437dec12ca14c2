// Settings ▸ Models: the keys of model services, and with what new chats begin.
import { useEffect, useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import { KeyField } from '#pages/chat/connect-model.tsx';
import type { FormGroup } from '#pages/shared/dialogs/forms/form.ts';
import { FormPane } from '#pages/shared/dialogs/forms/form-pane.tsx';
import type { SettingsSection } from '#pages/shared/settings/settings-section.ts';
import type { ModelSettings } from '#shared/channels/models.ts';
import { IPC } from '#shared/channels.ts';
import { MODEL_CATALOGUE } from '#shared/models.ts';
import { tr } from '#types/tr.ts';

export const modelsSection: SettingsSection = {
  id: 'models',
  title: tr('Models'),
  icon: 'Bot',
  body: Models,
};

function Models() {
  const [settings, setSettings] = useState<ModelSettings>();
  useEffect(() => {
    void kestro().request(IPC.modelSettings, undefined).then(setSettings, console.error);
    return kestro().on(IPC.modelSettingsChanged, setSettings);
  }, []);
  if (!settings) return null;
  return (
    <div className="chat-connect">
      {settings.providers.map(status => (
        <KeyField key={status.provider} status={status} />
      ))}
      <FormPane
        groups={newWork(settings)}
        take={changed => void kestro().request(IPC.changeModelSettings, changed).catch(console.error)}
      />
    </div>
  );
}

const newWork = ({ defaultModel, maxConcurrent }: ModelSettings): readonly FormGroup[] => [
  {
    label: tr('New Chats'),
    fields: [
      {
        id: 'defaultModel',
        label: tr('Begin with'),
        kind: 'choice',
        value: defaultModel,
        choices: MODEL_CATALOGUE.map(({ id, name }) => ({ value: id, label: name })),
      },
      {
        id: 'maxConcurrent',
        label: tr('Chats that work at once'),
        kind: 'number',
        value: maxConcurrent,
        least: 1,
        most: 8,
      },
    ],
  },
];
