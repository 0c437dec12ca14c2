// The ways to a model for who has none yet. Everything else in kestro works without one.
import { Button, Field, Input } from '@fluentui/react-components';
import { type FormEvent, useEffect, useRef, useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import { Icon } from '#pages/shared/icons/icon.tsx';
import { openAddress } from '#pages/shared/links/open-address.ts';
import { keyPages, providerNames } from '#shared/agent/models.ts';
import type { ProviderStatus, SignIn } from '#shared/channels/agent/models.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';

/** `useLogin` leads to where the logins of other programs are, `signIn` to the account. */
export function ConnectModel({
  providers,
  takesKeys,
  useLogin,
  signIn,
}: {
  /**
   * What is offered follows from this list: the account if kestro is among the providers, found
   * logins if one of them has any, and a key field for each provider but kestro.
   */
  readonly providers: readonly ProviderStatus[];
  /** Somebody opened the chat, and goes on here. */
  readonly takesKeys: boolean;
  readonly useLogin: () => void;
  readonly signIn: () => void;
}) {
  // Holds the outer element, so that the effect below can find whatever control happens to come
  // first.
  const ways = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // The first button or input in document order gets the keyboard: a sign-in button if one is
    // drawn, otherwise the first key field. Without takesKeys the focus stays where it is.
    if (takesKeys) ways.current?.querySelector<HTMLElement>('button, input')?.focus();
  }, [takesKeys]);
  return (
    <div className="chat-connect" ref={ways}>
      <h2>{tr('Connect a model')}</h2>
      <p>
        {tr(
          'An agent can work on your documents with you. It needs a model service: a login that you have, or an API key, which you make in your account with its maker and paste here. The maker bills you for what the agent uses.',
        )}
      </p>
      {providers.some(({ provider }) => provider === 'kestro') && (
        <div className="chat-buttons">
          <Button appearance="primary" onClick={signIn}>
            {tr('Sign In to kestro…')}
          </Button>
        </div>
      )}
      {providers.some(({ logins }) => logins.length > 0) && (
        <div className="chat-buttons">
          <Button appearance="primary" onClick={useLogin}>
            {tr('Use a Login Found on This Computer…')}
          </Button>
        </div>
      )}
      {providers
        .filter(({ provider }) => provider !== 'kestro')
        .map(status => (
          <KeyField key={status.provider} status={status} />
        ))}
      <p>{tr('Everything else works without one.')}</p>
    </div>
  );
}

/** The key goes to the main process and is never shown again. */
export function KeyField({ status }: { readonly status: ProviderStatus }) {
  // hasKey says that a key is stored, not what it is. So the field starts empty even then, and a
  // placeholder tells of the stored key.
  const { provider, hasKey, isPlain, browser } = status;
  const [key, setKey] = useState('');
  const [problem, setProblem] = useState<string>();
  const [isChecking, setChecking] = useState(false);
  // Serves both storing and removing: the form passes the typed key, Remove Key passes an empty
  // one. The request can fail in two ways, by answering with a text or by throwing, and both end
  // up as the message under the field.
  const set = async (next: string) => {
    setChecking(true);
    // An old message would otherwise stand beside the new check until its answer came.
    setProblem(undefined);
    try {
      const lack = await kestro().request(IPC.setApiKey, { provider, key: next });
      // Reached whenever the request answers, also with a lack, so the key does not linger in the
      // field. If the request throws, this is skipped and the typed key stays for another try.
      setKey('');
      // Null means that nothing is lacking; the state knows undefined for that.
      setProblem(lack ?? undefined);
    } catch (error) {
      setProblem((error as Error).message);
    } finally {
      // Runs after success and failure alike. Otherwise one failed request would leave the buttons
      // disabled for good.
      setChecking(false);
    }
  };
  const submit = (event: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // Blanks alone are not sent. The trimmed text serves for this test; set gets the key as it was
    // typed.
    if (key.trim()) void set(key);
  };
  const name = providerNames[provider];
  // The button that leads to this page is drawn if there is an address and no key is stored yet.
  const keyPage = keyPages[provider];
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
          placeholder={hasKey ? tr('A key is stored') : ''}
          onChange={(_, { value }) => setKey(value)}
        />
      </Field>
      <div className="chat-buttons">
        <Button type="submit" size="small" appearance="primary" disabled={!key.trim() || isChecking}>
          {isChecking ? tr('Checking…') : hasKey ? tr('Replace') : tr('Connect')}
        </Button>
        {keyPage && !hasKey && (
          <Button
            size="small"
            appearance="subtle"
            icon={<Icon name="Open" />}
            onClick={() => openAddress(keyPage, { notify: setProblem })}
          >
            {tr('Make a Key…')}
          </Button>
        )}
        {hasKey && (
          <Button size="small" disabled={isChecking} onClick={() => void set('')}>
            {tr('Remove Key')}
          </Button>
        )}
      </div>
      {browser && <BrowserSignIn status={status} />}
    </form>
  );
}

/** For who has a subscription in place of a key. */
function BrowserSignIn({ status: { provider, auth, browser, hasKey } }: { readonly status: ProviderStatus }) {
  // Kept apart from the problem of the key field, so a failed sign-in does not mark the key as
  // wrong.
  const [problem, setProblem] = useState<string>();
  const [isWaiting, setWaiting] = useState(false);
  // Takes a request that is already under way and turns its failure into a message. The promise it
  // returns does not reject when the request fails, which is why callers can go on after it
  // without a try.
  const ask = async (work: Promise<void>) => {
    setProblem(undefined);
    await work.catch((error: Error) => setProblem(error.message));
  };
  const signIn = async () => {
    // While this is set, Cancel stands in place of the sign-in button. Cancel sends a request of
    // its own and leaves this state alone; it ends when the sign-in request itself settles, with
    // success or failure.
    setWaiting(true);
    await ask(kestro().request(IPC.signInWithBrowser, undefined));
    setWaiting(false);
  };
  // The button passes the way that is not in use: with auth at 'chatgpt' it asks for 'api-key',
  // otherwise for 'chatgpt'. It is drawn only if there is both a sign-in and a key to choose
  // between.
  const use = (next: SignIn) => void ask(kestro().request(IPC.chooseSignIn, { provider, auth: next }));
  // Signed in without a known account is possible, hence the two wordings below.
  const { isSignedIn = false, account = null } = browser ?? {};
  return (
    <div className="chat-connect">
      {isSignedIn && (
        <p>
          {account ? tr('Signed in with ChatGPT as {account}.', { account }) : tr('Signed in with ChatGPT.')}
        </p>
      )}
      {isWaiting && <p>{tr('Go on in your browser.')}</p>}
      {problem && <p role="alert">{problem}</p>}
      <div className="chat-buttons">
        {isWaiting ? (
          <Button size="small" onClick={() => void ask(kestro().request(IPC.cancelSignIn, undefined))}>
            {tr('Cancel')}
          </Button>
        ) : (
          !isSignedIn && (
            <Button size="small" onClick={() => void signIn()}>
              {tr('Sign In with ChatGPT…')}
            </Button>
          )
        )}
        {isSignedIn && (
          <Button size="small" onClick={() => void ask(kestro().request(IPC.signOut, undefined))}>
            {tr('Sign Out')}
          </Button>
        )}
        {isSignedIn && hasKey && (
          <Button size="small" onClick={() => use(auth === 'chatgpt' ? 'api-key' : 'chatgpt')}>
            {auth === 'chatgpt' ? tr('Use the Key Instead') : tr('Use ChatGPT Instead')}
          </Button>
        )}
      </div>
    </div>
  );
}
