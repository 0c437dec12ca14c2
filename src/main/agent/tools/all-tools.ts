// Every tool that the application itself offers to an agent, bound to one turn.
import { publishTool } from '#main/agent/artifacts/publish-tool.ts';
import type { FileWork } from '#main/agent/guard/checked-write.ts';
import { browserTools } from '#main/agent/web-tabs/browser-tools.ts';
import type { AgentFiles } from '#main/documents/file-changes/agent-files.ts';
import type { DescribedEdits, Writer } from '#main/office/office-jobs.ts';
import type { OfficeThreads } from '#main/office/office-threads.ts';
import type { SlidePictures } from '#main/previews/slide-pictures.ts';
import type { Sandbox, SystemCalls } from '#shell/shell.ts';
import { CallOrder, inOrder } from './contract/in-order.ts';
import type { ToolDefinition } from './contract/tool.ts';
import type { AgentToolContext } from './contract/turn.ts';
import { textFileTools } from './files/text-files.ts';
import { linkTools } from './links/link-tools.ts';
import { officeTools } from './office/office-tools.ts';
import type { OwnTemplates } from './script/own-templates.ts';
import { scriptTool } from './script/run-script.ts';
import { showUiTool } from './window/show-ui.ts';
import { userViewTool } from './window/user-view-tool.ts';
import type { UserViews } from './window/user-views.ts';

/**
 * What the tools use of the application. `Pick` narrows the services to the calls listed, so a
 * tool that needs another one has to have it added here.
 */
export interface ToolHost {
  readonly files: Pick<
    AgentFiles,
    | 'hasUnsavedEdits'
    | 'readPackage'
    | 'assertModifiable'
    | 'keepPassword'
    | 'moved'
    | 'willWrite'
    | 'written'
  >;
  readonly system: Pick<SystemCalls, 'moveToTrash'>;
  /**
   * Handed on uncalled, so a tool gets the writer when it asks for it, not when the list is built.
   */
  readonly writer: () => Writer;
  readonly views: Pick<UserViews, 'ask'>;
  readonly sandbox: Sandbox;
  readonly pictures: Pick<SlidePictures, 'slides'>;
  readonly templates: Pick<OwnTemplates, 'list' | 'fileOf' | 'designs'>;
  /** The bundle that gives scripts their tools. */
  readonly scriptLibrary: string;
}

/**
 * `work` goes whole to the text file and script tools, while the office, link and browser tools
 * get just its `write`.
 */
export interface TurnParts {
  readonly work: FileWork;
  readonly threads: Pick<OfficeThreads, 'run'>;
  readonly edits: DescribedEdits;
}

/**
 * Builds the list anew on each call, with `context.signal` given to the thread jobs started here.
 */
export function allTools(
  context: AgentToolContext,
  host: ToolHost,
  { work, threads, edits }: TurnParts,
): readonly ToolDefinition[] {
  const { files, system, writer, views, sandbox, pictures, templates, scriptLibrary: library } = host;
  // Takes a path rather than bytes: the package is read through `files` first, and a failure there
  // reaches the caller before any job is run.
  const judge = async (path: string, known: readonly Uint8Array[]) => {
    const { bytes } = await files.readPackage(path);
    return (await threads.run({ ask: 'judge', bytes, known }, context.signal)).lines;
  };
  // Passes on the job's whole answer, whereas `judge` and `fetched` unwrap its `lines`.
  const finished = (kind: 'docx' | 'pptx', bytes: Uint8Array, before?: Uint8Array) =>
    threads.run({ ask: 'finish', kind, bytes, before }, context.signal);
  const fetched = async (bytes: Uint8Array, before?: Uint8Array) =>
    (await threads.run({ ask: 'fetched', bytes, before }, context.signal)).lines;
  const { webTabs } = context;
  const { write } = work;
  // A function, so the job runs when a script tool asks for it and not for each list.
  const widths = () => threads.run({ ask: 'widths' }, context.signal);
  // The office tools and `inOrder` below must share this one object; with two, they would not see
  // the same order. A new one per list keeps turns apart.
  const order = new CallOrder();
  // Tools in this list pass through `inOrder`; those added further down don't. One that has to
  // keep its place among these calls belongs here.
  const inTurn = [
    ...officeTools(context, { threads, files, write, writer, edits, pictures, order }),
    ...textFileTools(context, { ...work, moveToTrash: path => system.moveToTrash(path) }),
    scriptTool(context, {
      ...work,
      files,
      writer,
      sandbox,
      library,
      judge,
      finished,
      fetched,
      widths,
      templates,
    }),
  ];
  // The browser tools are included if a tab is open at this moment; one opened later doesn't bring
  // them into a list already built.
  return [
    ...inOrder(inTurn, order),
    ...linkTools(context, write),
    publishTool(context.root),
    ...(webTabs?.list().length ? browserTools({ ...context, webTabs }, write) : []),
    showUiTool(context),
    userViewTool(context.root, folder => views.ask(folder)),
  ];
}
