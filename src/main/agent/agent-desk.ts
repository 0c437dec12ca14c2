// Puts guard, history and tools together for the runner of turns.
import { realpath, stat } from 'node:fs/promises';
import { join, relative, sep } from 'node:path';
import type { FileChange } from '#shared/chat/items.ts';
import { checkedWrite } from './guard/checked-write.ts';
import { TurnGuard } from './guard/turn-guard.ts';
import { type FileStates, isSameFile } from './history/file-states.ts';
import { pruneHistory } from './history/prune-history.ts';
import { newTurnId, TurnHistory } from './history/turn-history.ts';
import { undoTurn } from './history/undo-turn.ts';
import type { ToolHost } from './tools/all-tools.ts';
import type { AgentDesk, AgentProject, AgentToolContext } from './tools/contract/turn.ts';
import { savingFiles } from './tools/external/result-files.ts';
import { followLink, internet } from './tools/links/follow-link.ts';
import type { DescribedEdits } from './tools/office/office-jobs.ts';
import { officeThreads as threads } from './tools/office/office-threads.ts';

export interface DeskHost extends ToolHost {
  /** The application's own folder. */
  readonly dataFolder: string;
}

/** What the engines said of their edits serves all turns. */
let edits: Promise<DescribedEdits> | undefined;

export function agentDesk(host: DeskHost): AgentDesk {
  const { files } = host;
  const hasUnsavedEdits = (path: string) => files.hasUnsavedEdits(path);

  return {
    async beginTurn(project, talk) {
      const { id: workspaceId, root, roleOverrides, dataFolder } = project;
      const [history, realRoot] = await Promise.all([historyOf(project), realpath(root)]);
      pruned(history, project.id);
      const id = newTurnId();
      const ownFolders = await Promise.all([dataFolder, host.dataFolder].map(realOr));
      const guard = new TurnGuard({ root: realRoot, roleOverrides, ownFolders }, async path =>
        history.record(id, await firstStates(history, path)),
      );
      const save = async (name: string, bytes: Uint8Array) =>
        (await import('./tools/links/save-new.ts')).writeNew(context, write, name, bytes);
      const fetch = async (uri: string) => followLink(uri, talk.signal, internet(), talk.external?.origins);
      const external = talk.external && savingFiles(talk.external, { save, fetch });
      const context: AgentToolContext = {
        ...talk,
        ...(external && { external }),
        root,
        workspaceId,
        hasUnsavedEdits,
        guard,
      };
      const write = checkedWrite(context, files, async (path, hash, size) => {
        const projectPath = relative(realRoot, await realpath(path))
          .split(sep)
          .join('/');
        await history.recordLeft(id, projectPath, { hash, size, mtimeMs: (await stat(path)).mtimeMs });
      });
      edits ??= threads.run({ ask: 'describe' });
      edits.catch(() => {
        edits = undefined;
      });
      const { allTools } = await import('./tools/all-tools.ts');
      const tools = allTools(context, host, { write, threads, edits: await edits });
      return {
        id,
        context,
        tools,
        async end() {
          guard.close();
          try {
            return changes(await history.firstStates(id), await history.end(id, guard.claimed));
          } finally {
            guard.end();
          }
        },
      };
    },

    async undoTurn(project, turn) {
      return undoTurn(turn, {
        history: await historyOf(project),
        hasUnsavedEdits,
        moveToTrash: path => host.system.moveToTrash(path),
        willWrite: digest => files.willWrite(digest),
        written: path => files.written(path),
      });
    },

    async changesOf(project, turn) {
      const history = await historyOf(project);
      return changes(await history.firstStates(turn), await history.lastStates(turn));
    },
  };
}

const prunedProjects = new Set<string>();

/** Once for each project, beside its first turn. */
function pruned(history: TurnHistory, project: string): void {
  if (prunedProjects.has(project)) return;
  prunedProjects.add(project);
  pruneHistory(history).catch(error => console.warn('[agent] old turns stay kept:', error));
}

/** The real folder: the history refuses links, and the project itself may lie behind one. */
const historyOf = async ({ root, dataFolder }: AgentProject): Promise<TurnHistory> =>
  new TurnHistory(await realpath(root), join(dataFolder, 'turns'));

const realOr = (folder: string) => realpath(folder).catch(() => folder);

/** A file that isn't there yet is one, too. */
async function firstStates(history: TurnHistory, projectPath: string): Promise<FileStates> {
  const found = await history.originalsIn(projectPath);
  return Object.keys(found).length > 0 ? found : { [projectPath]: null };
}

function changes(first: FileStates, last: FileStates): readonly FileChange[] {
  return Object.keys(first)
    .sort()
    .flatMap((path): FileChange[] => {
      const [before, after] = [first[path]!, last[path]];
      if (after === undefined || isSameFile(before, after)) return [];
      const kind = before === null ? 'created' : after === null ? 'removed' : 'changed';
      return [{ path, kind }];
    });
}
