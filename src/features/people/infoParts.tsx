/** Shared parts of the pages about a person and about a group. */
import { type ComponentProps, Fragment, type ReactNode, useState } from 'react';
import { ActivityIndicator, ScrollView, StyleSheet, View } from 'react-native';
import { Card, Row, Screen, Sep, TopBar } from '@/foundation/ui/kit';
import { Sheet } from '@/foundation/ui/sheets';
import { SOUNDS, soundLabel } from '@/foundation/ui/sounds';
import { colors, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { isMuted } from '@/i18n/times';
import { muteTimes } from '@/messaging/list/chatActions';
import type { ChatDetails, ChatPrefs } from '@/messaging/types';

/**
 * Taken from `Row` itself, so that a row object can be spread onto the component unchanged.
 */
type RowProps = ComponentProps<typeof Row>;

interface InfoPageProps {
  title: string;
  busy?: boolean;
  /** Buttons in here react to the first tap, even while the keyboard is open. */
  children: ReactNode;
}

export const InfoPage = ({ title, busy, children }: InfoPageProps) => (
  <Screen>
    <View style={styles.column}>
      <TopBar title={title}>{busy && <ActivityIndicator color={colors.primary} style={styles.busy} />}</TopBar>
      <ScrollView contentContainerStyle={styles.content} keyboardShouldPersistTaps="handled">
        {children}
      </ScrollView>
    </View>
  </Screen>
);

/** Skips rows that are false or null, and renders nothing if no row is left. */
export function RowCard({ title, rows }: { title?: string; rows: readonly (RowProps | false | null)[] }) {
  // Filtering comes before the separators are placed: with a false first row, the second one
  // becomes index 0 and gets no line above it. Titles serve as React keys, so they must differ
  // within a card.
  const shown = rows.filter((row) => !!row);
  if (!shown.length) return null;
  return (
    <Card title={title}>
      {shown.map((row, at) => (
        <Fragment key={row.title}>
          {at > 0 && <Sep />}
          <Row {...row} />
        </Fragment>
      ))}
    </Card>
  );
}

/** The rows for muting and for the notification sound of a chat, and the menus that they open. */
export function useNoticeChoices(
  me: ChatDetails['me'] | undefined,
  change: (fields: ChatPrefs) => void,
): { rows: RowProps[]; sheets: ReactNode } {
  // The caller has to render both `rows` and `sheets`: a tap on a row only sets `open`, and the
  // sheet shows the menu. `change` receives just the field that was chosen; nothing is kept here,
  // so the rows show a new value once `me` brings it.
  const { t } = useI18n();
  // One state for both menus, so at most one is open at a time.
  const [open, setOpen] = useState<'mute' | 'sound' | null>(null);
  const close = () => setOpen(null);
  const muted = isMuted(me?.mutedUntil);
  // An empty name stands for the default sound. The same empty name leads the options below, so
  // the default is ticked until a sound is chosen.
  const sound = me?.notifSound ?? '';
  return {
    rows: [
      {
        icon: muted ? 'bellOff' : 'bell',
        title: t.muteNotifications,
        value: muted ? t.on : t.off,
        // A muted chat is unmuted at once, without a menu. Otherwise the sheet opens, and
        // `until()` runs only when an option is tapped, so the end of the mute is worked out at
        // that moment and not when the menu was drawn.
        onPress: () => (muted ? change({ muted_until: null }) : setOpen('mute')),
      },
      {
        icon: 'bell',
        title: t.notificationSound,
        value: sound ? soundLabel(sound, t) : t.soundDefaultSetting,
        onPress: () => setOpen('sound'),
      },
    ],
    sheets: (
      <>
        <Sheet
          visible={open === 'mute'}
          onClose={close}
          title={t.muteNotifications}
          options={muteTimes(t).map(({ label, until }) => ({ label, onPress: () => change({ muted_until: until() }) }))}
        />
        <Sheet
          visible={open === 'sound'}
          onClose={close}
          title={t.notificationSound}
          options={['', ...SOUNDS].map((name) => ({
            label: name ? soundLabel(name, t) : t.soundDefaultSetting,
            checked: name === sound,
            onPress: () => change({ notif_sound: name }),
          }))}
        />
      </>
    ),
  };
}

/**
 * On wide screens the column stops growing at 560 and stays centred.
 */
const styles = StyleSheet.create({
  column: { flex: 1, width: '100%', maxWidth: 560, alignSelf: 'center' },
  content: { gap: space(4), paddingHorizontal: space(4), paddingTop: space(1), paddingBottom: space(8) },
  busy: { marginEnd: space(3) },
});
