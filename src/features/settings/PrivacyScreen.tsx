/** Who can see the user's details, who can write to them, and the links to the account's security settings. */
import { router } from 'expo-router';
import { useState } from 'react';
import { DISAPPEAR_CHOICES, reportPresence, usePrivacyExtra } from '@/features/people';
import { confirm, showAlert } from '@/foundation/alerts';
import { RuzuCall } from '@/foundation/phone/companion';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import { Row, ToggleRow } from '@/foundation/ui/kit';
import { Note, SettingsPage } from '@/foundation/ui/SettingsPage';
import { useI18n } from '@/i18n/engine';
import { smallText } from '@/i18n/smallText';
import type { MySettings } from '@/messaging/chatService';
import { useMySettings } from '@/messaging/ownSettings';
import { privacyCards } from '@/shell/slots';
import { AppLockChoices } from './AppLockChoices';
import { ChoiceRow } from './ChoiceRow';
import { SettingsCard } from './SettingsCard';

type AudienceField = 'privacy_last_seen' | 'privacy_photo' | 'privacy_about' | 'privacy_groups';

export function PrivacyScreen() {
  const { t, lang } = useI18n();
  const { settings, update } = useMySettings();
  const { extra, setDefaultTimer, setBlockUnknown } = usePrivacyExtra();
  const { run } = useOneAtATime();

  const tell = (isDone: boolean) => {
    if (!isDone) showAlert('', t.actionFailed);
  };
  const save = (patch: Partial<MySettings>) => update(patch).then(tell);
  const audience = (title: string, field: AudienceField) => (
    <ChoiceRow
      title={title}
      choices={[
        { value: 'everyone', label: t.visEveryone },
        { value: 'chats', label: t.visChats, hint: t.visChatsHint },
        { value: 'nobody', label: t.visNobody },
      ]}
      value={settings?.[field]}
      otherwise={t.visEveryone}
      onPick={(value) => save({ [field]: value })}
    />
  );
  const block = async (on: boolean) => {
    const { ok, noContacts } = await setBlockUnknown(on);
    tell(ok);
    if (ok && noContacts) showAlert(t.blockUnknown, t.blockUnknownNoContacts);
  };
  const timers = { 0: t.off, 86400: t.disappear24h, 604800: t.disappear7d, 7776000: t.disappear90d };

  return (
    <SettingsPage title={t.privacy}>
      <SettingsCard title={t.whoCanSee} icons={false}>
        {audience(t.lastSeenOnline, 'privacy_last_seen')}
        {audience(t.profilePhoto, 'privacy_photo')}
        {audience(t.about, 'privacy_about')}
        <ToggleRow
          title={smallText(lang, 'hideOnline')}
          hint={smallText(lang, 'hideOnlineHint')}
          value={settings?.hide_online ?? false}
          onChange={(on) => save({ hide_online: on }).then(reportPresence)}
        />
      </SettingsCard>
      <SettingsCard>
        <ToggleRow
          title={t.readReceipts}
          hint={t.readReceiptsHint}
          value={settings?.read_receipts ?? true}
          onChange={(on) => save({ read_receipts: on })}
        />
      </SettingsCard>
      <SettingsCard title={t.messagesPrivacy} icons={false}>
        <ChoiceRow
          title={t.defaultTimer}
          hint={t.defaultTimerHint}
          choices={DISAPPEAR_CHOICES.map((value) => ({ value, label: timers[value] }))}
          value={extra.defaultDisappearSecs}
          otherwise={t.off}
          onPick={(secs) => setDefaultTimer(secs).then(tell)}
        />
        <ToggleRow
          title={t.blockUnknown}
          hint={t.blockUnknownHint}
          value={extra.blockUnknown}
          onChange={(on) => run(() => block(on))}
        />
      </SettingsCard>
      <SettingsCard icons={false}>
        {audience(t.groupsPrivacy, 'privacy_groups')}
        <Row title={t.blockedContacts} onPress={() => router.push('/settings/blocked')} />
      </SettingsCard>
      {privacyCards.all().map(([name, PrivacyCard]) => (
        <PrivacyCard key={name} />
      ))}
      <SettingsCard icons={false}>
        <Row title={t.twoStep} value={t.twoStepShort} onPress={() => router.push('/settings/pin')} />
        <Row title={t.passkeys} value={t.passkeyThisPhone} onPress={() => router.push('/settings/passkeys')} />
      </SettingsCard>
      <AppLockChoices />
      {RuzuCall.canRing && <FullScreenCalls />}
      <Note>{t.privacyNote}</Note>
    </SettingsPage>
  );
}

function FullScreenCalls() {
  const { t } = useI18n();
  const [isOn, setOn] = useState(RuzuCall.getFullScreenCalls);
  const change = (on: boolean) => {
    RuzuCall.setFullScreenCalls(on);
    setOn(on);
    if (!on || RuzuCall.canDrawOverlays()) return;
    confirm(t, {
      title: t.fullScreenCalls,
      message: t.fullScreenCallsPermission,
      action: t.openSettings,
      isDestructive: false,
      onConfirm: () => RuzuCall.openOverlay(),
    });
  };
  return (
    <SettingsCard title={t.callSettings}>
      <ToggleRow title={t.fullScreenCalls} hint={t.fullScreenCallsHint} value={isOn} onChange={change} />
    </SettingsCard>
  );
}
