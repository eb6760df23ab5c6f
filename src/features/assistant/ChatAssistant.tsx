import type { ChatPartProps } from '@/features/chat';
import { SummaryWindow } from './summary/SummaryWindow';
import { LanguageSheet } from './translation/LanguageSheet';
import { useAutoTranslation } from './translation/useAutoTranslation';

/** What runs and opens over an open chat. */
export function ChatAssistant({ chat }: ChatPartProps) {
  useAutoTranslation(chat);
  return (
    <>
      <LanguageSheet chat={chat} />
      <SummaryWindow chat={chat} />
    </>
  );
}
