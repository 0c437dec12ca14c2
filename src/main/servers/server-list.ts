// The person's own servers. Their file holds everything but secrets, which rest with the other keys.
import type { SecretsStore } from '#main/accounts/secrets/secrets-store.ts';
import { writeAtomically } from '#main/files/atomic/write.ts';
import { readKeptState } from '#main/files/stores/json-state.ts';
import type { McpServerEntry, ServerInput } from '#shared/agent/servers.ts';
import { Turns } from '#shared/turns.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import {
  clientSecretOf,
  mcpNameProblem,
  mcpServerName,
  secretsOf,
  unmask,
  withoutSecrets,
  withSecrets,
} from './entries.ts';

/**
 * Checks just the id and the type of each entry; one entry without them makes the whole list
 * invalid.
 */
const isList = (value: unknown): value is McpServerEntry[] =>
  Array.isArray(value) &&
  value.every(entry => typeof entry?.id === 'string' && typeof entry.type === 'string');

/**
 * Keeps the list in memory after the first reading. Reading and changing take turns under the one
 * key 'list', and `#persist` puts a new array in place of the old one instead of altering it.
 */
export class ServerList {
  readonly #file: string;
  readonly #secrets: SecretsStore;
  readonly #changes = new Turns();
  #list: readonly McpServerEntry[] | undefined;

  constructor(file: string, secrets: SecretsStore) {
    this.#file = file;
    this.#secrets = secrets;
  }

  /** With their secrets. Fails when they can't be read now. */
  async listMcpServers(): Promise<readonly McpServerEntry[]> {
    // Looks again within the turn, because an earlier caller may have read the list meanwhile. A
    // failed reading leaves `#list` unset, so the next call tries again.
    this.#list ??= await this.#changes.run('list', async () => this.#list ?? this.#read());
    return this.#list;
  }

  async #read(): Promise<readonly McpServerEntry[]> {
    // Read before the file, so a failure here ends the reading instead of giving a list that lacks
    // its secrets.
    const { mcpServers = {}, mcpOAuthClientSecrets = {} } = await this.#secrets.readSecrets();
    const stored = (await readKeptState(this.#file, isList)) ?? [];
    const list = stored.map(entry =>
      withSecrets(
        entry,
        { ...secretsOf(entry), ...mcpServers[entry.id] },
        mcpOAuthClientSecrets[entry.id] ?? clientSecretOf(entry),
      ),
    );
    // A file written by hand may hold them in the clear.
    const hasSecrets = stored.some(
      entry => Object.values(secretsOf(entry)).some(Boolean) || clientSecretOf(entry),
    );
    if (hasSecrets) await this.#persist(list);
    return list;
  }

  /**
   * Answers the entry as it is kept, and the one in whose place it stands. `agree` gets both before anything is stored,
   * and may fail.
   */
  async save(
    input: ServerInput,
    agree: (saved: McpServerEntry, earlier: McpServerEntry | undefined) => Promise<void> = async () => {},
  ): Promise<{ saved: McpServerEntry; earlier: McpServerEntry | undefined }> {
    // Loaded before the turn is taken, as a first reading takes a turn under the same key.
    await this.listMcpServers();
    return this.#changes.run('list', async () => {
      const list = this.#list!;
      // Without an id nothing is found, and the entry is a new one that gets a random id below.
      const earlier = list.find(({ id }) => id === input.id);
      // Leaves out the entry's own name, so saving it again under that name is no clash.
      const others = list.filter(entry => entry !== earlier).map(({ name }) => name);
      const named = { ...input, id: input.id ?? crypto.randomUUID(), name: mcpServerName(input.name) };
      const problem = mcpNameProblem(named.name, others) ?? connectionProblem(input);
      if (problem) throw new UserFacingError(problem);
      // Puts the kept values back where the input has masks, so `agree` and the store get the real
      // ones.
      const saved = unmask(named as McpServerEntry, earlier);
      await agree(saved, earlier);
      // A changed entry keeps its place in the list; a new one goes to the end.
      await this.#persist(
        earlier ? list.map(entry => (entry === earlier ? saved : entry)) : [...list, saved],
      );
      return { saved, earlier };
    });
  }

  async delete(id: string): Promise<McpServerEntry | undefined> {
    await this.listMcpServers();
    return this.#changes.run('list', async () => {
      const removed = this.#list!.find(entry => entry.id === id);
      // An unknown id writes nothing and answers undefined.
      if (removed) await this.#persist(this.#list!.filter(entry => entry !== removed));
      return removed;
    });
  }

  /** Secrets first: a crash in between loses none. */
  async #persist(list: readonly McpServerEntry[]): Promise<void> {
    // Both maps are built anew from the whole list, so those of a deleted server are no longer in
    // them. Servers without a client secret get no entry.
    const clientSecrets = list.flatMap(entry => {
      const secret = clientSecretOf(entry);
      return secret ? [[entry.id, secret] as const] : [];
    });
    await this.#secrets.updateSecrets({
      mcpServers: Object.fromEntries(list.map(entry => [entry.id, secretsOf(entry)])),
      mcpOAuthClientSecrets: Object.fromEntries(clientSecrets),
    });
    await writeAtomically(this.#file, `${JSON.stringify(list.map(withoutSecrets), null, 2)}\n`, {
      mode: 0o600,
    });
    // Comes last: when a write fails, memory still holds the earlier list.
    this.#list = list;
  }
}

function connectionProblem(server: ServerInput): string | undefined {
  if (server.type === 'stdio') return server.command.trim() ? undefined : tr('Enter the command to run.');
  if (!URL.canParse(server.url)) return tr('Enter a full URL, like https://tools.example.com/mcp.');
  return /^https?:$/.test(new URL(server.url).protocol) ? undefined : tr('Use an http(s) URL.');
}
