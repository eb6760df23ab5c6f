import { ActivityIndicator } from 'react-native';
import { IconButton } from '@/foundation/ui/kit';
import { colors } from '@/foundation/ui/theme';
import { labelled } from '@/i18n/labelled';
import { ThinBar } from '../bars/ThinBar';
import type { ChatPartProps } from '../state/chatState';
import { cancelExport, useExport } from './shareExport';

/** Shown while the messages of this chat are being exported. */
export function ExportBar({ chat: { conv, t, lang } }: ChatPartProps) {
  if (useExport()?.conv !== conv) return null;
  return (
    <ThinBar
      icon="download"
      text={labelled(t.exportChat, t.pleaseWait, lang)}
      end={
        <>
          <ActivityIndicator size="small" color={colors.primary} />
          <IconButton icon="close" label={t.cancel} onPress={cancelExport} />
        </>
      }
    />
  );
}
