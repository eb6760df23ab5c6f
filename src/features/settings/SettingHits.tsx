import { useMemo } from 'react';
import { RuzuCall } from '@/foundation/phone/companion';
import { EmptyState } from '@/foundation/ui/EmptyState';
import { Row } from '@/foundation/ui/kit';
import type { Dictionary } from '@/i18n/en';
import { useI18n } from '@/i18n/engine';
import { smallText } from '@/i18n/smallText';
import { addressBook } from '@/platform/addressBook';
import { phoneLock } from '@/platform/phoneLock';
import { picker } from '@/platform/picker';
import { extraExists } from '@/session/extras';
import { SettingsCard } from './SettingsCard';
import { type SettingHit, searchSettings, settingEntries, type TitleKey } from './settingsIndex';

/** Whether this device shows the setting. Some screens hide settings that the device doesn't support. */
const isSupported = (key: TitleKey): boolean => {
  switch (key) {
    case 'appLock':
    case 'fingerprintLock':
      return phoneLock.exists;
    case 'ringWhenClosed':
      return RuzuCall.canRing;
    case 'echoFilter':
      return RuzuCall.canFilterEcho;
    case 'contactJoinedTitle':
    case 'xShare':
    case 'xSilence':
    case 'xQuick':
      return addressBook.exists;
    case 'xHideLocked':
      return extraExists('hideLocked');
    case 'camPhoneApp':
      return picker.hasCamera();
    default:
      return true;
  }
};

interface SettingHitsProps {
  query: string;
  hasBusiness: boolean;
  onOpen: (route: SettingHit['route']) => void;
}

export function SettingHits({ query, hasBusiness, onOpen }: SettingHitsProps) {
  const { t, lang } = useI18n();
  const entries = useMemo(
    () => settingEntries(hasBusiness, lang).filter(({ key }) => isSupported(key)),
    [hasBusiness, lang],
  );
  const textOf = (key: TitleKey): string => {
    const text = t[key as keyof Dictionary];
    return typeof text === 'string' ? text : smallText(lang, key, '');
  };
  const hits = searchSettings(entries, textOf, query);
  if (!hits.length) return <EmptyState icon="search" text={t.noSettingsFound} />;
  return (
    <SettingsCard icons={false}>
      {hits.map(({ key, route, sub }) => (
        <Row key={key} title={textOf(key)} value={sub && textOf(sub)} onPress={() => onOpen(route)} />
      ))}
    </SettingsCard>
  );
}
