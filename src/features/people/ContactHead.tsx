/** The top of a person's info page: who it is, and the buttons to reach them. */
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Icon, type IconName } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { hasLongWord, useLargeText } from '@/foundation/ui/longWord';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { Avatar } from './avatars/Avatar';
import { PhotoWindow } from './avatars/PhotoWindow';
import { useAvatarUri } from './avatars/useAvatarUri';

interface ContactHeadProps {
  id: string;
  name: string;
  /** Empty if the person hides it. */
  number: string;
  photoPath: string | null | undefined;
  online: boolean;
  lastSeen: string;
}

export function ContactHead({ id, name, number, photoPath, online, lastSeen }: ContactHeadProps) {
  const { t } = useI18n();
  const photo = useAvatarUri(photoPath);
  const [photoOpen, setPhotoOpen] = useState(false);
  return (
    <View style={styles.head}>
      <Tap role="button" aria-label={t.profilePhoto} disabled={!photo} onPress={() => setPhotoOpen(true)}>
        <Avatar id={id} name={name} path={photoPath} size={112} online={online} />
      </Tap>
      <Text role="heading" style={styles.name}>
        {name}
      </Text>
      {!!number && number !== name && <Text style={styles.detail}>{number}</Text>}
      {/* The empty line keeps its height, so that the content below doesn't jump. */}
      <Text style={[styles.detail, online && styles.online]}>{lastSeen || ' '}</Text>
      {photoOpen && !!photo && <PhotoWindow uri={photo} onClose={() => setPhotoOpen(false)} />}
    </View>
  );
}

interface ContactActionsProps {
  canCall: boolean;
  onChat: () => void;
  onCall: (video: boolean) => void;
}

export function ContactActions({ canCall, onChat, onCall }: ContactActionsProps) {
  const { t } = useI18n();
  const isLarge = useLargeText();
  const isWide = isLarge || [t.message, t.voiceCall, t.videoCall, t.search].some(hasLongWord);
  return (
    <View style={styles.actions}>
      <Action icon="chat" label={t.message} isWide={isWide} onPress={onChat} />
      <Action icon="phone" label={t.voiceCall} isWide={isWide} disabled={!canCall} onPress={() => onCall(false)} />
      <Action icon="video" label={t.videoCall} isWide={isWide} disabled={!canCall} onPress={() => onCall(true)} />
      <Action icon="search" label={t.search} isWide={isWide} onPress={onChat} />
    </View>
  );
}

interface ActionProps {
  icon: IconName;
  label: string;
  /** Two actions per row instead of four, for long words and large text. */
  isWide: boolean;
  disabled?: boolean;
  onPress: () => void;
}

const Action = ({ icon, label, isWide, disabled = false, onPress }: ActionProps) => (
  <Tap
    role="button"
    aria-disabled={disabled}
    disabled={disabled}
    onPress={onPress}
    style={({ pressed }) => [
      styles.action,
      isWide && styles.wide,
      pressed && styles.pressed,
      disabled && styles.disabled,
    ]}
  >
    <Icon name={icon} size={22} color={colors.primary} />
    <Text numberOfLines={label.includes(' ') ? 2 : 1} style={styles.actionText}>
      {label}
    </Text>
  </Tap>
);

const styles = StyleSheet.create({
  head: { alignItems: 'center', paddingTop: space(2) },
  name: {
    marginTop: space(3),
    fontFamily: fonts.display,
    fontSize: fs(25),
    lineHeight: fs(32),
    color: colors.ink,
    textAlign: 'center',
  },
  detail: { marginTop: 2, fontFamily: fonts.body, fontSize: fs(15), lineHeight: fs(21), color: colors.muted },
  online: { fontFamily: fonts.bodySemi, color: colors.forest },
  actions: { flexDirection: 'row', flexWrap: 'wrap', gap: space(2) },
  action: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 5,
    minHeight: 68,
    paddingHorizontal: 2,
    borderRadius: radius.lg,
    backgroundColor: colors.surface,
  },
  wide: { flexBasis: '40%' },
  pressed: { backgroundColor: colors.lineSoft },
  disabled: { opacity: 0.4 },
  actionText: { fontFamily: fonts.bodySemi, fontSize: fs(12.5), color: colors.ink, textAlign: 'center' },
});
