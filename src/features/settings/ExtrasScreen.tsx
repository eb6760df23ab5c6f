/** Switches optional features on this phone on and off. */
import type { IconName } from '@/foundation/ui/icons/Icon';
import { Body, ToggleRow } from '@/foundation/ui/kit';
import { SettingsPage } from '@/foundation/ui/SettingsPage';
import { useI18n } from '@/i18n/engine';
import { smallText } from '@/i18n/smallText';
import { EXTRAS, type Extra, extraExists, useExtras } from '@/session/extras';
import { SettingsCard } from './SettingsCard';

const LOOKS = {
  shareIn: ['share', 'xShare'],
  silenceUnknown: ['phoneOff', 'xSilence'],
  quickActions: ['status', 'xQuick'],
  closeFriends: ['star', 'xClose'],
  hideLocked: ['lock', 'xHideLocked'],
  shopHours: ['store', 'xHours'],
} as const satisfies Record<Extra, readonly [icon: IconName, text: string]>;

export function ExtrasScreen() {
  const { lang } = useI18n();
  const extras = useExtras();
  return (
    <SettingsPage title={smallText(lang, 'xTitle')}>
      <Body>{smallText(lang, 'xIntro')}</Body>
      <SettingsCard>
        {EXTRAS.filter(extraExists).map((name) => {
          const [icon, text] = LOOKS[name];
          return (
            <ToggleRow
              key={name}
              icon={icon}
              title={smallText(lang, text)}
              hint={smallText(lang, `${text}Hint`)}
              value={extras.on(name)}
              onChange={(on) => extras.set(name, on)}
            />
          );
        })}
      </SettingsCard>
    </SettingsPage>
  );
}
