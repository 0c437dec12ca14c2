// The ways to a model for who has none yet. Everything else in kestro works without one.
import { Button, Field, Input } from '@fluentui/react-components';
import { type FormEvent, useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import type { ProviderStatus } from '#shared/channels/models.ts';
import { IPC } from '#shared/channels.ts';
import type { ProviderId } from '#shared/models.ts';
import { tr } from '#types/tr.ts';

export const providerNames: Readonly<Record<ProviderId, string>> = { claude: 'Anthropic', openai: 'OpenAI' };

export function ConnectModel({ providers }: { readonly providers: readonly ProviderStatus[] }) {
  return (
    <div className="chat-connect">
      <h2>{tr('Connect a model')}</h2>
      <p>{tr('An agent can work on your documents with you. It needs a key of a model service.')}</p>
      {providers.map(status => (
        <KeyField key={status.provider} status={status} />
      ))}
      <p>{tr('Everything else works without one.')}</p>
    </div>
  );
}

/** The key goes to the main process and is never shown again. */
export function KeyField({ status: { provider, ready, isPlain } }: { readonly status: ProviderStatus }) {
  const [key, setKey] = useState('');
  const [problem, setProblem] = useState<string>();
  const [isChecking, setChecking] = useState(false);
  const set = async (next: string) => {
    setChecking(true);
    setProblem(undefined);
    try {
      await kestro().request(IPC.setApiKey, { provider, key: next });
      setKey('');
    } catch (error) {
      setProblem((error as Error).message);
    } finally {
      setChecking(false);
    }
  };
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (key.trim()) void set(key);
  };
  const name = providerNames[provider];
  return (
    <form className="chat-key" onSubmit={submit}>
      <Field
        label={tr('{name} API key', { name })}
        {...(problem && { validationMessage: problem, validationState: 'error' as const })}
        {...(isPlain && {
          hint: tr(
            'This system has no key store: the key rests unencrypted in a file that only you can read.',
          ),
        })}
      >
        <Input
          type="password"
          autoComplete="off"
          value={key}
          placeholder={ready ? tr('A key is stored') : ''}
          onChange={(_, { value }) => setKey(value)}
        />
      </Field>
      <div className="chat-buttons">
        <Button type="submit" size="small" appearance="primary" disabled={!key.trim() || isChecking}>
          {isChecking ? tr('Checking…') : ready ? tr('Replace') : tr('Connect')}
        </Button>
        {ready && (
          <Button size="small" disabled={isChecking} onClick={() => void set('')}>
            {tr('Remove Key')}
          </Button>
        )}
      </div>
    </form>
  );
}
