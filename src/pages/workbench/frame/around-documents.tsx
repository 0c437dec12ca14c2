// What stands around documents, as one piece that loads after the window is there.
export { DocumentArea } from '#pages/workbench/document/document-area.tsx';
export { RecoveryPane } from '#pages/workbench/document/recovery-pane.tsx';
export { Ribbon } from '#pages/workbench/ribbon/ribbon.tsx';
export { ChatSide } from './chat-side.tsx';
export { FilesSide } from './files-side.tsx';
export { QuestionDialog } from './question-dialog.tsx';
