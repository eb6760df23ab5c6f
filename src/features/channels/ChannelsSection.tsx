import { router } from 'expo-router';
import { Avatar } from '@/features/people';
import { useLoaded } from '@/foundation/timing/useLoaded';
import { AvatarRow } from '@/foundation/ui/AvatarRow';
import { DiscoverBlock, RoomForButtons } from '@/foundation/ui/DiscoverBlock';
import { Card, Sep } from '@/foundation/ui/kit';
import type { Dictionary } from '@/i18n/en';
import { useI18n } from '@/i18n/engine';
import { shortWhen } from '@/i18n/times';
import { type MyChannelRow, myChannels } from './channelService';

const findMore = () => router.push('/channels');

/** The user's own channels on the discover tab, each with its latest post. */
export function ChannelsSection() {
  const { t, lang } = useI18n();
  const { value: channels, failed } = useLoaded(myChannels);
  const isEmpty = channels ? channels.length === 0 : failed;
  return (
    <DiscoverBlock
      title={t.channels}
      all={t.findChannels}
      onAll={findMore}
      hint={isEmpty && { icon: 'megaphone', text: t.channelsHint }}
    >
      {!!channels?.length && (
        <Card>
          {channels.map((channel, at) => {
            const { id, name, photo_path, last_at } = channel;
            return [
              at > 0 && <Sep key={`${id} line`} inset={76} />,
              <AvatarRow
                key={id}
                avatar={<Avatar id={id} name={name} path={photo_path} />}
                name={name}
                time={last_at ? shortWhen(last_at, lang, t.yesterday) : undefined}
                detail={newsOf(channel, t)}
                end={<RoomForButtons />}
                onPress={() => router.push(`/channel/${id}`)}
              />,
            ];
          })}
        </Card>
      )}
    </DiscoverBlock>
  );
}

function newsOf({ last_kind, last_body, followers }: MyChannelRow, t: Dictionary): string {
  if (last_body) return last_body;
  return last_kind === 'image' ? `📷 ${t.photo}` : t.followersCount(followers);
}
