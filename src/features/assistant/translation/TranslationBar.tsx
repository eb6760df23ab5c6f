import type { ComponentProps, ReactNode } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { type ChatPartProps, chatView } from '@/features/chat';
import { showAlert } from '@/foundation/alerts';
import { IconButton, Tap } from '@/foundation/ui/kit';
import { NothingYet } from '@/foundation/ui/lazyViews';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { autoTarget, change, setTranslationOn, translationOf } from './chatTranslation';
import { languageName } from './languages';
import { downloadPack, missingPack } from './translatorPacks';

const ThinBar = chatView('ThinBar', NothingYet);

/** The bar below the chat header that shows and controls automatic translation. */
export function TranslationBar({ chat }: ChatPartProps) {
  const { t, lang } = chat;
  const { isOn, target, made, isOffBarClosed, isDownloading } = translationOf(chat).use();
  const missing = missingPack.use();
  const into = autoTarget(target, lang);

  if (!isOn) {
    if (isOffBarClosed) return null;
    return (
      <Bar icon="translate" text={t.autoTranslateIsOff}>
        <Action label={t.turnOn} onPress={() => setTranslationOn(chat, true)} />
        <IconButton icon="close" label={t.close} onPress={() => change(chat, { isOffBarClosed: true })} />
      </Bar>
    );
  }
  if (missing) {
    const download = async () => {
      if (isDownloading) return;
      change(chat, { isDownloading: true });
      const isReady = await downloadPack(missing);
      change(chat, { isDownloading: false });
      if (!isReady) showAlert('', t.actionFailed);
    };
    return (
      <Bar icon="download" whole text={t.translationPackNeeded(languageName(missing))}>
        <Action label={t.download} busy={isDownloading} onPress={download} />
      </Bar>
    );
  }
  if (![...made.values()].some((one) => one.text && one.lang === into)) return null;
  return (
    <Bar
      icon="translate"
      text={`${t.translatedInto(languageName(into))} · ${t.change}`}
      onPress={() => change(chat, { choosing: 'chat' })}
    >
      <Action label={t.turnOff} onPress={() => setTranslationOn(chat, false)} />
    </Bar>
  );
}

/** The buttons are siblings of the bar, because the bar itself can be a button and buttons must not be nested. */
function Bar({ children, ...bar }: ComponentProps<typeof ThinBar> & { children: ReactNode }) {
  return (
    <View style={styles.bar}>
      <View style={styles.text}>
        <ThinBar {...bar} />
      </View>
      <View style={styles.actions}>{children}</View>
    </View>
  );
}

function Action({ label, busy, onPress }: { label: string; busy?: boolean; onPress: () => void }) {
  return (
    <Tap
      role="button"
      aria-label={label}
      aria-busy={busy}
      onPress={onPress}
      style={({ pressed }) => [styles.action, pressed && styles.pressed]}
    >
      {busy ? <ActivityIndicator size="small" color={colors.primary} /> : <Text style={styles.label}>{label}</Text>}
    </Tap>
  );
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', backgroundColor: colors.surface },
  // Aligns the bar's bottom border with that of the buttons, which may be taller.
  text: { flex: 1, justifyContent: 'flex-end' },
  actions: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingEnd: space(2),
    borderBottomWidth: 1,
    borderBottomColor: colors.lineSoft,
  },
  action: { minWidth: 44, minHeight: 44, justifyContent: 'center', alignItems: 'center', paddingHorizontal: space(3) },
  pressed: { backgroundColor: colors.lineSoft },
  label: { fontFamily: fonts.bodyBold, fontSize: fs(14), color: colors.primary },
});
