// What stands around documents, as one piece that loads after the window is there.
export { DocumentArea } from '#pages/workbench/document/document-area.tsx';
export { PageArea } from '#pages/workbench/document/page-area.tsx';
export { RecoveryPane } from '#pages/workbench/document/recovery-pane.tsx';
export { Ribbon } from '#pages/workbench/ribbon/ribbon.tsx';
export { QuestionDialog } from './question-dialog.tsx';
export { ChatSide } from './sides/chat-side.tsx';
export { FilesSide } from './sides/files-side.tsx';
export { UpdateCard } from './update-card.tsx';
