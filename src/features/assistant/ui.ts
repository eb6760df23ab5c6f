export { ChatAssistant } from './ChatAssistant';
export { AssistantScreen } from './conversation/AssistantScreen';
export { ReplySuggestions } from './suggestions/ReplySuggestions';
export { askForSummary } from './summary/summary';
export { transcribe } from './translation/engine';
export { TranslationBar } from './translation/TranslationBar';
