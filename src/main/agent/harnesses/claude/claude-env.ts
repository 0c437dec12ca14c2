// The environment of Claude's program for each way to sign in.
import { join } from 'node:path';
import { claudeProfileEnv } from '#main/accounts/logins/claude-logins.ts';
import { defaultProfile } from '#main/accounts/logins/profiles.ts';
import { ActionableError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/** Of an account whose organization has its own models. */
export interface ClaudeAccount {
  /**
   * May end in one slash, which is cut before '/anthropic' is added.
   */
  readonly baseUrl: string;
  readonly secret: string;
  readonly fastModel: string;
  /**
   * Stands in for both the Sonnet and the Opus model.
   */
  readonly smartModel: string;
}

/**
 * A missing key is a valid value here and fails only when the environment is built. An empty
 * `profile` means the default one.
 */
export type ClaudeSignIn =
  | { readonly kind: 'account'; readonly account: ClaudeAccount }
  | { readonly kind: 'api-key'; readonly key: string | undefined }
  | { readonly kind: 'local-login'; readonly profile: string };

export interface ClaudeEnvHost {
  /** Where the program keeps what it needs when no login of the person is used. */
  readonly dataFolder: string;
  /** Of a stand-in, in tests. */
  readonly address?: string | undefined;
}

export type Environment = Readonly<Record<string, string>>;

/**
 * Later spreads win: `address` replaces the base URL of an account, and the last three settings
 * hold for every way to sign in. Throws when an API key is needed and there is none.
 */
export function claudeEnv(signIn: ClaudeSignIn, { dataFolder, address }: ClaudeEnvHost): Environment {
  const own = join(dataFolder, 'claude-kestro');
  // Only a local login uses the person's own profile; the other two keep their state in a separate
  // folder under `dataFolder`.
  const profile = signIn.kind === 'local-login' ? signIn.profile : own;
  return {
    ...claudeProfileEnv(profile || defaultProfile('.claude')),
    ...variablesFor(signIn),
    ...(address && { ANTHROPIC_BASE_URL: address, CLAUDE_CODE_DISABLE_NONESSENTIAL_TRAFFIC: '1' }),
    CLAUDE_AGENT_SDK_CLIENT_APP: 'kestro-desktop',
    ENABLE_CLAUDEAI_MCP_SERVERS: 'false',
    CLAUDE_CODE_DISABLE_AUTO_MEMORY: '1',
  };
}

function variablesFor(signIn: ClaudeSignIn): Environment {
  // The profile folder carries the login, so no key, token or cache setting is added.
  if (signIn.kind === 'local-login') return {};
  const cache = { CLAUDE_CODE_PROMPT_CACHE_TTL: '1h' };
  if (signIn.kind === 'api-key') {
    // An empty string counts as no key, just like `undefined`.
    if (signIn.key) return { ...cache, ANTHROPIC_API_KEY: signIn.key };
    throw new ActionableError(tr('Add your Anthropic API key in Settings ▸ Models.'), {
      label: tr('Open Models'),
      command: 'settings.models',
    });
  }
  const { baseUrl, secret, fastModel, smartModel } = signIn.account;
  return {
    ...cache,
    ANTHROPIC_BASE_URL: `${baseUrl.replace(/\/$/, '')}/anthropic`,
    ANTHROPIC_AUTH_TOKEN: secret,
    ANTHROPIC_DEFAULT_HAIKU_MODEL: fastModel,
    ANTHROPIC_DEFAULT_SONNET_MODEL: smartModel,
    ANTHROPIC_DEFAULT_OPUS_MODEL: smartModel,
    CLAUDE_CODE_DISABLE_NONESSENTIAL_TRAFFIC: '1',
  };
}
