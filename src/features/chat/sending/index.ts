export type { ComposerPayload, TextPayload } from './payloads';
export { cancelScheduled, saveEdit, schedule, send } from './sending';
export { forgetEdit, keepEdit, unsavedEdit } from './unsavedEdits';
