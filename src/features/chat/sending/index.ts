export type { ComposerPayload, MediaPayload, ScheduleRequest, TextPayload } from './payloads';
export { cancelScheduled, saveEdit, schedule, send } from './sending';
export { forgetEdit, keepEdit, unsavedEdit } from './unsavedEdits';
