/** Sets the colour of the user's own messages and the wallpaper, for one chat or for all. */
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { BUBBLE_COLORS, setBubbleColor, useBubbleColor } from '@/bubbles/bubbleColours';
import { showAlert } from '@/foundation/alerts';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Button, Tap } from '@/foundation/ui/kit';
import { SettingsPage } from '@/foundation/ui/SettingsPage';
import { colors, fonts, fs, radius, space, WALLPAPERS, wallpaperColor } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { choosePhoto } from '@/media/choosePhoto';
import { Backdrop } from './Wallpaper';
import { keepPhoto, setWallpaper, useWallpaper } from './wallpapers';

/** Pixels. Covers the largest phone screens. */
const PHOTO_SIDE = 2048;

export function ChatThemeScreen({ conv }: { conv?: string }) {
  const { t } = useI18n();
  const wallpaper = useWallpaper(conv);
  const bubble = useBubbleColor(conv);

  const addPhoto = async () => {
    const photo = await choosePhoto('library', t, PHOTO_SIDE, false);
    if (!photo) return;
    await keepPhoto(photo.uri).then(
      (kept) => setWallpaper(kept, conv),
      () => showAlert('', t.mediaFailed),
    );
  };

  return (
    <SettingsPage title={conv ? t.chatTheme : t.defaultChatTheme}>
      <View style={styles.preview}>
        <Backdrop wallpaper={wallpaper} />
        <Text style={[styles.bubble, styles.theirs]}>{t.wallpaperSample1}</Text>
        <Text style={[styles.bubble, styles.mine, { backgroundColor: bubble }]}>{t.wallpaperSample2}</Text>
      </View>

      <Choices title={t.bubbleColour}>
        {BUBBLE_COLORS.map((color, at) => (
          <Swatch
            key={color}
            label={`${t.bubbleColour} ${at + 1}`}
            color={color}
            ring={colors.ink}
            round
            checked={color === bubble}
            onPress={() => setBubbleColor(color, conv)}
          />
        ))}
      </Choices>
      {conv && <Button variant="ghost" label={t.useDefaultBubble} onPress={() => setBubbleColor(null, conv)} />}

      <Choices title={t.wallpaper}>
        {Object.keys(WALLPAPERS).map((name) => (
          <Swatch
            key={name}
            label={name}
            color={wallpaperColor(name)}
            ring={colors.primary}
            checked={name === wallpaper}
            onPress={() => setWallpaper(name, conv)}
          />
        ))}
      </Choices>
      <View>
        <Button variant="ghost" label={t.choosePhotoWallpaper} onPress={addPhoto} />
        {conv && <Button variant="ghost" label={t.useDefaultWallpaper} onPress={() => setWallpaper(null, conv)} />}
      </View>
    </SettingsPage>
  );
}

const Choices = ({ title, children }: { title: string; children: ReactNode }) => (
  <View style={styles.group}>
    <Text role="heading" style={styles.heading}>
      {title}
    </Text>
    <View role="radiogroup" aria-label={title} style={styles.choices}>
      {children}
    </View>
  </View>
);

interface SwatchProps {
  label: string;
  color: string;
  ring: string;
  round?: boolean;
  checked: boolean;
  onPress: () => void;
}

const Swatch = ({ label, color, ring, round, checked, onPress }: SwatchProps) => (
  <Tap
    role="radio"
    aria-label={label}
    aria-checked={checked}
    onPress={onPress}
    style={[
      round ? styles.colour : styles.paper,
      { backgroundColor: color },
      checked && { borderWidth: 3, borderColor: ring },
    ]}
  >
    {checked && <Icon name="check" size={22} color={round ? colors.white : ring} strokeWidth={2.6} />}
  </Tap>
);

const middle = { alignItems: 'center', justifyContent: 'center' } as const;
const styles = StyleSheet.create({
  preview: {
    height: 220,
    justifyContent: 'center',
    gap: space(3),
    padding: space(4),
    borderRadius: radius.lg,
    borderWidth: 1,
    borderColor: colors.lineSoft,
    overflow: 'hidden',
  },
  bubble: {
    maxWidth: '82%',
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderRadius: radius.lg,
    overflow: 'hidden',
    fontFamily: fonts.body,
    fontSize: fs(16),
    lineHeight: fs(22),
  },
  theirs: { alignSelf: 'flex-start', color: colors.ink, backgroundColor: colors.bubbleTheirs },
  mine: { alignSelf: 'flex-end', color: colors.white },
  group: { gap: space(3) },
  heading: {
    fontFamily: fonts.bodyBold,
    fontSize: fs(13),
    lineHeight: fs(18),
    letterSpacing: 0.6,
    textTransform: 'uppercase',
    color: colors.muted,
  },
  choices: { flexDirection: 'row', flexWrap: 'wrap', gap: space(3) },
  colour: { ...middle, width: 48, height: 48, borderRadius: 24 },
  paper: {
    ...middle,
    width: 72,
    height: 96,
    borderRadius: radius.md,
    borderWidth: 1,
    borderColor: colors.line,
  },
});
