import { useEffect } from 'react';
import type { ChatPartProps } from '@/features/chat';
import { noteLatest } from './consent';
import { SummaryWindow } from './summary/SummaryWindow';
import { LanguageSheet } from './translation/LanguageSheet';
import { useAutoTranslation } from './translation/useAutoTranslation';

/** What runs and opens over an open chat. */
export function ChatAssistant({ chat }: ChatPartProps) {
  useAutoTranslation(chat);
  useEffect(() => noteLatest(chat), [chat]);
  return (
    <>
      <LanguageSheet chat={chat} />
      <SummaryWindow chat={chat} />
    </>
  );
}
