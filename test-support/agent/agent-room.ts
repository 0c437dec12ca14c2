// Chats and turns without an application around them, on a project in a temporary folder.
import { mkdtempSync, rmSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { withdrawArtifact } from '#main/agent/artifacts/artifact-store.ts';
import { resolveModel } from '#main/agent/models/resolve-model.ts';
import { OwnLoop } from '#main/agent/own-loop/own-loop.ts';
import type { AccountSkills } from '#main/agent/skills/account-skills.ts';
import { Skills } from '#main/agent/skills/skills.ts';
import type { ToolDefinition } from '#main/agent/tools/contract/tool.ts';
import type { AgentDesk } from '#main/agent/tools/contract/turn.ts';
import { AgentRunner } from '#main/agent/turns/agent-runner.ts';
import type { TurnEngine } from '#main/agent/turns/engine.ts';
import type { ChatFiles } from '#main/projects/chats/chat-files.ts';
import { WorkspaceManager } from '#main/projects/list/workspace-manager.ts';
import { ServerConnections } from '#main/servers/connections/server-connections.ts';
import { externalServers } from '#main/servers/connections/turn-servers.ts';
import type { McpServerEntry } from '#shared/agent/servers.ts';
import type { ChatEvent, ChatPlace } from '#shared/chat/events.ts';
import type { ChatItem } from '#shared/chat/items.ts';

export interface RoomOptions {
  /** Of the model services; without one, the fake model answers. */
  readonly address?: string;
  /**
   * Used only without a `desk`, since a desk brings its own tools.
   */
  readonly tools?: readonly ToolDefinition[];
  /** That looks after files; without one, none is. */
  readonly desk?: AgentDesk;
  /** Whose tools may be used, too. */
  readonly servers?: readonly McpServerEntry[];
  /** In the place of the own loop. */
  readonly engine?: (files: ChatFiles) => TurnEngine;
  /**
   * Three when it isn't given.
   */
  readonly maxConcurrent?: () => number;
  /** What a chat is called after its first message. */
  readonly titleFor?: (request: string) => string;
  /** How long a service may be silent, in milliseconds. */
  readonly silenceMs?: number;
  /** How many pieces the fake model's answer has, a thousand in a second or two. */
  readonly deltas?: number;
  /** Told at once. */
  readonly heard?: (event: ChatEvent) => void;
  /** An earlier room's folder. */
  readonly folder?: string;
}

export interface AgentRoom {
  readonly folder: string;
  readonly workspaces: WorkspaceManager;
  readonly runner: AgentRunner;
  /**
   * The same array that the runner's events are pushed to, so it grows while turns run.
   */
  readonly events: readonly ChatEvent[];
  /** A new chat in the project. */
  place(): ChatPlace;
  send(place: ChatPlace, text: string, model?: string): Promise<unknown>;
  /** The chat's items once its turn is over. */
  closed(place: ChatPlace): Promise<readonly ChatItem[]>;
  close(): Promise<void>;
}

export async function agentRoom(options: RoomOptions = {}): Promise<AgentRoom> {
  // Only a folder made here is removed by `close`. One that was handed in stays, so that a later
  // room can open it again.
  const folder = options.folder ?? mkdtempSync(join(tmpdir(), 'kestro-agent-'));
  // Set before the manager is created. It holds for the whole process: a second room in the same
  // process replaces the value of the first.
  process.env.KESTRO_DESKTOP_WORKSPACES_DIR = join(folder, 'projects');
  const { address } = options;
  const usual = { model: 'claude-haiku-5-5', effort: 'low' };
  const workspaces = new WorkspaceManager(join(folder, 'data'), {
    defaultModel: () => usual,
    usableModel: model => model,
  });
  await workspaces.load();
  // In an earlier room's folder the first project found is used again, which is why `load` must be
  // finished here. A new folder has none and gets "Reports".
  const workspaceId = workspaces.list()[0]?.id ?? (await workspaces.create('Reports')).id;
  // With an address, both makers' models are asked there and the fake model gets 0 pieces. Without
  // one, no address is set and the fake model has 30 pieces, or as many as `deltas` says.
  const access = {
    secrets: async () => ({ openaiApiKey: 'openai-secret', anthropicApiKey: 'anthropic-secret' }),
    addresses: address ? { openai: address, anthropic: address } : {},
    fakeModelDeltas: address ? 0 : (options.deltas ?? 30),
  };
  const silenceMs = options.silenceMs ?? 10_000;
  const loop = new OwnLoop({
    files: workspaces.chats.files,
    resolveModel: (model, effort, chatId) => resolveModel(access, model, effort, chatId),
    silence: { firstChunkMs: silenceMs, chunkMs: silenceMs },
  });
  // Made once and handed out for every turn in this room, so an engine given by a test must cope
  // with several chats.
  const engine = options.engine?.(workspaces.chats.files) ?? loop;
  const connections = new ServerConnections();
  const { servers = [] } = options;
  const events: ChatEvent[] = [];
  const runner = new AgentRunner({
    workspaces,
    // Without a desk in the options, each call makes a new one, whose turn ids begin at `turn-1`
    // again.
    desk: async () => options.desk ?? deskWith(options.tools ?? []),
    engineFor: async () => engine,
    send(event) {
      // Pushed before `heard` is told, so a listener already finds the event in `events`.
      events.push(event);
      options.heard?.(event);
    },
    attachmentsRoot: join(folder, 'attachments'),
    maxConcurrent: options.maxConcurrent ?? (() => 3),
    openDocuments: () => [],
    skills: skillsIn(folder),
    // All turns connect through the one `connections`, so that `close` can end whatever they
    // opened.
    connectServers: ({ root }) => connections.connect(externalServers([], servers, root, () => fetch)),
    searchSources: () => Promise.reject(new Error('There are no sources here.')),
    asksPerson: () => {},
    withdrawPage: ({ root }, page) => withdrawArtifact(root, page, path => rm(path, { recursive: true })),
    titleFor: async (_model, _chat, request) => options.titleFor?.(request),
    usableModel: async model => model,
  });
  return {
    folder,
    workspaces,
    runner,
    events,
    // Each call creates another chat; keep the result to send to the same chat twice.
    place: () => ({ workspaceId, chatId: workspaces.chats.createChat(workspaceId).id }),
    send: (place, text, model = usual.model) => runner.sendOrHold({ ...place, text, model, effort: 'low' }),
    async closed(place) {
      // Asks every 5 ms. A chat in which nothing runs counts as over at once, so wait for `send`
      // before calling this, or the transcript may come back without the answer.
      while (runner.isRunning(place)) await new Promise(soon => setTimeout(soon, 5));
      return workspaces.chats.files.readTranscript(place.workspaceId, place.chatId);
    },
    async close() {
      // The order matters: turns are stopped first, because they may still use servers and write
      // to the chats. Then the connections and the project list are closed, and only after
      // `settled` is the folder removed, so that no late write meets a missing folder.
      await runner.interruptAll();
      await connections.closeAll();
      workspaces.close();
      await workspaces.settled();
      if (!options.folder) rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
    },
  };
}

const skillsIn = (folder: string): Skills =>
  new Skills({
    builtInDir: join(import.meta.dirname, '../../src/main/agent/skills/built-in'),
    userSkillsDir: join(folder, 'skills'),
    account: {
      accountSkills: async () => ({ skills: [], status: { state: 'signed-out' } }),
    } as unknown as AccountSkills,
    readOffice: async () => [],
  });

/** No file is looked after: tests of that have a desk of their own. */
export function deskWith(tools: readonly ToolDefinition[]): AgentDesk {
  // Counts for this desk alone: the first turn is `turn-1`, the next `turn-2`.
  let turns = 0;
  return {
    async beginTurn({ root }, talk) {
      // Both checks resolve without a look at the path, so no tool is held back here.
      const guard = { check: async () => {}, checkRead: async () => {} };
      const context = { ...talk, root, guard, hasUnsavedEdits: async () => false };
      // `end` reports no changed files, in keeping with `undoTurn` and `changesOf`, which have
      // nothing to restore or tell.
      return { id: `turn-${++turns}`, context, tools, end: async () => [] };
    },
    undoTurn: async () => ({ restored: [], kept: [] }),
    changesOf: async () => [],
  };
}
