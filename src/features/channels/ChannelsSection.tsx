import { type Href, router } from 'expo-router';
import { StyleSheet, Text, View } from 'react-native';
import { Avatar } from '@/features/people';
import { useLoaded } from '@/foundation/timing/useLoaded';
import { FaceRow } from '@/foundation/ui/FaceRow';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Body, Card, Sep, Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import type { Dictionary } from '@/i18n/en';
import { useI18n } from '@/i18n/engine';
import { shortWhen } from '@/i18n/times';
import { type MyChannelRow, myChannels } from './channelService';

const findMore = () => router.push('/channels' as Href);

/** The user's own channels on the discover tab, each with its newest update. */
export function ChannelsSection() {
  const { t, lang } = useI18n();
  const { value: channels, failed } = useLoaded(myChannels);
  const isEmpty = channels ? channels.length === 0 : failed;
  return (
    <View style={styles.section}>
      <View style={styles.top}>
        <Text role="heading" style={styles.heading}>
          {t.channels}
        </Text>
        <Tap role="link" onPress={findMore} style={({ pressed }) => [styles.more, pressed && styles.pressed]}>
          <Text style={styles.link}>{t.findChannels}</Text>
        </Tap>
      </View>
      {isEmpty && (
        <Tap role="button" onPress={findMore} style={({ pressed }) => [styles.hint, pressed && styles.pressed]}>
          <Icon name="megaphone" size={24} color={colors.primary} />
          <Body style={styles.hintText}>{t.channelsHint}</Body>
        </Tap>
      )}
      {!!channels?.length && (
        <Card>
          {channels.map((channel, at) => {
            const { id, name, photo_path, last_at } = channel;
            return [
              at > 0 && <Sep key={`${id} line`} inset={76} />,
              <FaceRow
                key={id}
                face={<Avatar id={id} name={name} path={photo_path} />}
                name={name}
                time={last_at ? shortWhen(last_at, lang, t.yesterday) : undefined}
                detail={newsOf(channel, t)}
                onPress={() => router.push(`/channel/${id}` as Href)}
              />,
            ];
          })}
        </Card>
      )}
    </View>
  );
}

function newsOf({ last_kind, last_body, followers }: MyChannelRow, t: Dictionary): string {
  if (last_body) return last_body;
  return last_kind === 'image' ? `📷 ${t.photo}` : t.followersCount(followers);
}

const styles = StyleSheet.create({
  section: { gap: space(1) },
  top: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', paddingHorizontal: space(3) },
  heading: { fontFamily: fonts.bodyBold, fontSize: fs(13), color: colors.muted, textTransform: 'uppercase' },
  more: { minHeight: 44, justifyContent: 'center', borderRadius: radius.sm },
  pressed: { opacity: 0.7 },
  link: { fontFamily: fonts.bodyBold, fontSize: fs(14.5), color: colors.primary },
  hint: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(4),
    padding: space(4),
    borderRadius: radius.lg,
    backgroundColor: colors.surface,
  },
  hintText: { flex: 1 },
});
