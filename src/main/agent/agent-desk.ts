// Puts guard, history and tools together for the runner of turns.
import { realpath, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { DescribedEdits } from '#main/office/office-jobs.ts';
import { officeThreads as threads } from '#main/office/office-threads.ts';
import { type FileStates, isUntouched } from '#main/projects/history/file-states.ts';
import { TurnHistory } from '#main/projects/history/turn-history.ts';
import type { FileChange } from '#shared/chat/items.ts';
import { checkedFileWork, type FileWork } from './guard/checked-write.ts';
import { projectBrief } from './guard/project-paths.ts';
import { TurnGuard } from './guard/turn-guard.ts';
import { pruneHistory } from './history/prune-history.ts';
import { TurnRecord } from './history/turn-record.ts';
import { undoTurn } from './history/undo-turn.ts';
import type { ToolHost } from './tools/all-tools.ts';
import type { AgentDesk, AgentProject, AgentToolContext } from './tools/contract/turn.ts';
import { DECLINED_MESSAGE } from './tools/external/external-call.ts';
import { savingFiles } from './tools/external/result-files.ts';
import { followLink, internet } from './tools/links/follow-link.ts';

export interface DeskHost extends ToolHost {
  /** The application's own folder. */
  readonly dataFolder: string;
}

/** What the engines said of their edits serves all turns. */
let edits: Promise<DescribedEdits> | undefined;

/**
 * Three operations over one kind of history. Beginning a turn builds a record and a guard, then
 * file work that reports to the record under names the guard gives, and last the tools around all
 * of it. Undoing a turn and listing its changes need no live turn: each opens the history from the
 * project's folders again.
 */
export function agentDesk(host: DeskHost): AgentDesk {
  const { files } = host;
  const hasUnsavedEdits = (path: string) => files.hasUnsavedEdits(path);

  return {
    async beginTurn(project, talk) {
      const { id: workspaceId, root, roleOverrides, dataFolder } = project;
      const [history, realRoot] = await Promise.all([historyOf(project), realpath(root)]);
      pruned(history, project.id);
      const record = new TurnRecord(history);
      const ownFolders = await Promise.all([dataFolder, host.dataFolder].map(realOr));
      const guard = new TurnGuard({ root: realRoot, roleOverrides, ownFolders }, path => record.take(path));
      // Uses context and write, which are declared further down. That holds because the function
      // is only handed on here; a call before those lines have run would throw.
      const save = async (name: string, bytes: Uint8Array) =>
        (await import('./tools/links/save-new.ts')).writeNew(context, write, name, bytes);
      const fetch = async (uri: string) => followLink(uri, talk.signal, internet(), talk.external?.origins);
      const external = talk.external && savingFiles(talk.external, { save, fetch });
      // The order of the spreads matters: the wrapped external tools replace those that came with
      // the talk. The root stays as the project gives it, while the guard holds the real one.
      const context: AgentToolContext = {
        ...talk,
        ...(external && { external }),
        root,
        workspaceId,
        hasUnsavedEdits,
        guard,
      };
      const open = {
        willWrite: (digest: string) => files.willWrite(digest, record.id),
        written: (path: string) => files.written(path),
      };
      const work = untilSettled(
        checkedFileWork(context, open, {
          changing: async path => record.changing(await guard.nameOf(path)),
          // The time is read from the disk after the write, so that the record holds what the file
          // system itself says of the new file.
          wrote: async (path, hash, size) =>
            record.wrote(await guard.nameOf(path), { hash, size, mtimeMs: (await stat(path)).mtimeMs }),
          removed: async path => record.removed(await guard.nameOf(path)),
        }),
      );
      const { remove, settled } = work;
      // The brief needs a yes before its bytes reach the disk, and a talk that offers no such
      // question counts as a no. The question comes before work.write, so an answer still awaited
      // isn't among the work that the end of a turn waits for.
      const write: FileWork['write'] = async (path, bytes, options) => {
        const isBrief = (await guard.nameOf(path)) === projectBrief;
        const mayChange = !isBrief || (await talk.mayChangeBrief?.(Buffer.from(bytes).toString('utf8')));
        if (!mayChange) throw new Error(DECLINED_MESSAGE);
        return work.write(path, bytes, options);
      };
      // Turns share one promise. A failure clears it, so that a later turn asks again.
      edits ??= threads.run({ ask: 'describe' });
      edits.catch(() => {
        edits = undefined;
      });
      const { allTools } = await import('./tools/all-tools.ts');
      const tools = allTools(context, host, { work: { write, remove }, threads, edits: await edits });
      return {
        id: record.id,
        context,
        tools,
        // The order counts: the guard closes, the writes under way settle, and only then does the
        // record take its last states. The guard ends even if one of these steps fails.
        async end() {
          guard.close();
          try {
            await settled();
            const { first, last } = await record.end();
            return changes(first, last);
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
  // Noted before the work begins, so a second turn starting meanwhile doesn't prune too. A failure
  // is only logged, and the project isn't tried again while the application runs.
  prunedProjects.add(project);
  pruneHistory(history).catch(error => console.warn('[agent] old turns stay kept:', error));
}

/** The real folder: the history refuses links, and the project itself may lie behind one. */
const historyOf = async ({ root, dataFolder }: AgentProject): Promise<TurnHistory> =>
  new TurnHistory(await realpath(root), join(dataFolder, 'turns'));

const realOr = (folder: string) => realpath(folder).catch(() => folder);

/** How long the end of a turn waits for a file that is just being written. */
const longestWriteMs = 10_000;

/** The same work, and a way to wait until all that has begun is done: a stop may come just as a file is replaced. */
function untilSettled({ write, remove }: FileWork) {
  const underway = new Set<Promise<void>>();
  const noted = (work: Promise<void>) => {
    underway.add(work);
    // The entry goes whether the work succeeds or fails, and the caller still gets the failure.
    return work.finally(() => underway.delete(work));
  };
  return {
    write: (...asked: Parameters<FileWork['write']>) => noted(write(...asked)),
    remove: (...asked: Parameters<FileWork['remove']>) => noted(remove(...asked)),
    // Waits for what is under way at the moment of the call, not for work begun later, and for ten
    // seconds at most. The timer doesn't keep the process alive.
    settled: () =>
      Promise.race([Promise.allSettled(underway), sleep(longestWriteMs, undefined, { ref: false })]),
  };
}

function changes(first: FileStates, last: FileStates): readonly FileChange[] {
  return Object.keys(first)
    .sort()
    .flatMap((path): FileChange[] => {
      // Null stands for a file that isn't there: null before and a state after gives 'created', a
      // state before and null after gives 'removed'. A path without a last state is left out.
      const [before, after] = [first[path]!, last[path]];
      if (after === undefined || isUntouched(before, after)) return [];
      const kind = before === null ? 'created' : after === null ? 'removed' : 'changed';
      return [{ path, kind }];
    });
}
