/** Shows the team's announcements and warnings above the chats. Kept small, because every start of the app loads it. */
import { useEffect, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { showAlert } from '@/foundation/alerts';
import { readPref, writePref } from '@/foundation/stores/prefs';
import { Icon } from '@/foundation/ui/icons/Icon';
import { IconButton, Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { useSession } from '@/session/SessionProvider';
import { myNotices, type NoticeReply, noticeSeen } from './noticeService';

/** ID of the last announcement closed on this phone, shared by all accounts. */
const CLOSED = 'announcementDismissed';

export function NoticeBanner() {
  const { t } = useI18n();
  const uid = useSession().user?.id;
  const [found, setFound] = useState<{ uid: string; notices: NoticeReply }>();
  const [closed, setClosed] = useState(() => readPref(CLOSED, ''));

  useEffect(() => {
    if (!uid) return;
    let isHere = true;
    myNotices().then(
      (notices) => isHere && setFound({ uid, notices }),
      // Failed loads are ignored: the notices load again at the next start.
      () => {},
    );
    return () => {
      isHere = false;
    };
  }, [uid]);

  if (!found || found.uid !== uid) return null;
  const { warnings, announcement } = found.notices;
  const warning = warnings[0];
  if (warning) {
    const close = () => {
      const left = warnings.filter(({ id }) => id !== warning.id);
      setFound({ uid, notices: { announcement, warnings: left } });
      noticeSeen(warning.id).catch(() => {});
    };
    return <Strip key={warning.id} warns title={t.admNoticeFromTeam} text={warning.message} onClose={close} />;
  }
  if (!announcement || announcement.id === closed) return null;
  const close = () => {
    writePref(CLOSED, announcement.id);
    setClosed(announcement.id);
  };
  return <Strip title={announcement.title} text={announcement.body} onClose={close} />;
}

interface StripProps {
  warns?: boolean;
  title: string;
  text: string;
  onClose: () => void;
}

/** Shows the beginning of the text. A tap shows all of it. */
function Strip({ warns = false, title, text, onClose }: StripProps) {
  const { t } = useI18n();
  const color = warns ? colors.primary : colors.forest;
  return (
    <View
      role="alert"
      aria-live="polite"
      style={[styles.strip, { backgroundColor: warns ? colors.tint : colors.forestTint }]}
    >
      <View style={styles.icon}>
        <Icon name={warns ? 'alert' : 'megaphone'} size={20} color={color} />
      </View>
      <Tap
        role="button"
        onPress={() => showAlert(title, text)}
        style={({ pressed }) => [styles.texts, pressed && styles.pressed]}
      >
        <Text numberOfLines={2} style={[styles.title, { color }]}>
          {title}
        </Text>
        <Text numberOfLines={4} style={styles.text}>
          {text}
        </Text>
      </Tap>
      <IconButton icon="close" label={t.admNoticeClose} onPress={onClose} />
    </View>
  );
}

const styles = StyleSheet.create({
  strip: {
    flexDirection: 'row',
    alignItems: 'flex-start',
    gap: space(3),
    marginHorizontal: space(4),
    marginVertical: space(2),
    paddingStart: space(4),
    borderRadius: radius.lg,
  },
  icon: { paddingTop: space(3) },
  texts: { flex: 1, gap: 2, paddingVertical: space(3) },
  pressed: { opacity: 0.7 },
  title: { fontFamily: fonts.bodyBold, fontSize: fs(15) },
  text: { fontFamily: fonts.body, fontSize: fs(14.5), lineHeight: fs(20), color: colors.ink },
});
