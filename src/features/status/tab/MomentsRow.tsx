import { router } from 'expo-router';
import { useEffect, useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { Picture } from '@/bubbles/media/Picture';
import { useLoaded } from '@/foundation/timing/useLoaded';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { files } from '@/platform/files';
import { STATUS_BGS, type StatusItem, statusFont, statusMedia, statusMoments } from '../service';

interface MomentsRowProps {
  /** An empty id renders nothing. */
  userId: string;
  title?: string;
}

/** The statuses that a person pinned to their profile. Renders nothing if there are none. */
export const MomentsRow = ({ userId, title }: MomentsRowProps) =>
  userId ? <Moments key={userId} userId={userId} title={title} /> : null;

/** The moments of one person, for their contact page. */
export const ContactMoments = ({ id }: { id: string; name: string }) => <MomentsRow userId={id} />;

function Moments({ userId, title }: MomentsRowProps) {
  const { t } = useI18n();
  const [load] = useState(() => () => statusMoments(userId));
  const { value: moments } = useLoaded(load);
  if (!moments?.length) return null;
  const open = (start: string) =>
    router.push({ pathname: '/status/[user]', params: { user: userId, m: '1', start } } as never);
  return (
    <View style={styles.section}>
      <View style={styles.head}>
        <Icon name="pushpin" size={15} color={colors.muted} />
        <Text role="heading" aria-level={2} style={styles.title}>
          {title ?? t.moments}
        </Text>
      </View>
      <ScrollView
        horizontal
        showsHorizontalScrollIndicator={false}
        style={styles.list}
        contentContainerStyle={styles.row}
      >
        {moments.map((moment) => (
          <MomentCard key={moment.id} moment={moment} onPress={() => open(moment.id)} />
        ))}
      </ScrollView>
    </View>
  );
}

function MomentCard({ moment, onPress }: { moment: StatusItem; onPress: () => void }) {
  const { t } = useI18n();
  const { kind, content } = moment;
  const photo = usePhoto(moment);
  const [isLoaded, setLoaded] = useState(false);
  const text = content?.text ?? '';
  const isText = kind === 'text';
  const name = text || (isText ? '' : kind === 'video' ? t.video : t.photo);
  return (
    <Tap
      role="button"
      aria-label={name}
      onPress={onPress}
      style={({ pressed }) => [styles.card, pressed && styles.pressed]}
    >
      <View
        style={[styles.cover, isText && { backgroundColor: content?.bg ?? STATUS_BGS[0] }, isLoaded && styles.covered]}
      >
        {isText ? (
          <Text numberOfLines={4} style={[styles.text, statusFont(content?.font)]}>
            {text}
          </Text>
        ) : (
          <Icon name={kind === 'video' ? 'play' : 'image'} size={26} color={colors.white} />
        )}
        {photo && <Picture id={moment.id} uri={photo} cacheKey={moment.media_path} onSize={() => setLoaded(true)} />}
      </View>
      {!isText && !!text && (
        <Text numberOfLines={1} style={styles.caption}>
          {text}
        </Text>
      )}
    </Tap>
  );
}

/** URL of a moment's photo. Loads once, because a card always shows the same moment. */
function usePhoto(moment: StatusItem): string | undefined {
  const [url, setUrl] = useState<string>();
  const [first] = useState(moment);
  useEffect(() => {
    if (first.kind !== 'image' || !first.media_path || !first.content) return;
    // If the photo can't be loaded, the icon stays.
    statusMedia(first)
      .then(files.showable)
      .then(setUrl, () => {});
  }, [first]);
  return url;
}

const styles = StyleSheet.create({
  section: { gap: space(2) },
  head: { flexDirection: 'row', alignItems: 'center', gap: 6, paddingHorizontal: space(3) },
  title: { fontFamily: fonts.bodyBold, fontSize: fs(13), color: colors.muted, textTransform: 'uppercase' },
  // Cancels the padding of the page, so that cards scroll up to the edge of the window.
  list: { marginHorizontal: -space(4) },
  row: { gap: space(2.5), paddingHorizontal: space(5) },
  card: { width: 84, gap: 4, borderRadius: radius.md },
  pressed: { opacity: 0.7 },
  cover: {
    width: 84,
    height: 116,
    padding: 5,
    borderRadius: radius.md,
    overflow: 'hidden',
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: '#221812',
  },
  // The dark background would show as a rim around the photo.
  covered: { backgroundColor: 'transparent' },
  text: { fontSize: fs(12), lineHeight: fs(16), color: colors.white, textAlign: 'center' },
  caption: {
    fontFamily: fonts.body,
    fontSize: fs(12.5),
    lineHeight: fs(16),
    color: colors.inkSoft,
    textAlign: 'center',
  },
});
