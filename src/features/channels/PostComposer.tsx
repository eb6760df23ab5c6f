/** Composer for the owner and admins of a channel: a text, a photo, or both. */
import { Image } from 'expo-image';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { showAlert } from '@/foundation/alerts';
import { newId } from '@/foundation/text/ids';
import { typedSince } from '@/foundation/text/typedSince';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import { Icon } from '@/foundation/ui/icons/Icon';
import { IconButton, Tap } from '@/foundation/ui/kit';
import { SendBar } from '@/foundation/ui/SendBar';
import { colors, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { choosePhoto } from '@/media/choosePhoto';
import type { MediaItem } from '@/media/pick';
import { useTyped } from '@/messaging/drafts';
import { isSendingForbidden } from '@/messaging/outbox/outboxRules';
import { files } from '@/platform/files';
import { postToChannel } from './channelService';

const PHOTO_SIDE = 640;

interface Chosen {
  item: MediaItem;
  /** URI that displays the photo. */
  shown: string;
}

/**
 * The attempt in each channel that may have been posted, until the text changes. Perhaps only its response was lost, or
 * it is still running and the user has left the page and come back. So the next attempt uses the same id.
 */
const tried = new Map<string, { id: string; photo: Chosen | null }>();

export function PostComposer({ channel, onSent }: { channel: string; onSent: () => void }) {
  const { t } = useI18n();
  const [text, setText] = useTyped(channel);
  const [photo, setPhoto] = useState<Chosen | null>(null);
  const { busy, run } = useOneAtATime();

  const choose = async () => {
    const item = await choosePhoto('library', t, PHOTO_SIDE, false);
    if (item) setPhoto({ item, shown: await files.showable(item.uri) });
  };
  const type = (next: string) => {
    tried.delete(channel);
    setText(next);
  };
  const send = () =>
    run(async () => {
      const body = text.trim();
      if (!body && !photo) return;
      const before = tried.get(channel);
      const id = before?.photo === photo ? before.id : newId();
      tried.set(channel, { id, photo });
      try {
        await postToChannel(channel, body, photo?.item ?? null, id);
        tried.delete(channel);
      } catch (error) {
        // The owner may have removed this admin meanwhile.
        showAlert('', isSendingForbidden(error) ? t.channelOnlyOwner : t.postFailed);
        return;
      }
      // The user may already have typed or picked something for the next post.
      setText((now) => typedSince(now, text));
      setPhoto((now) => (now === photo ? null : now));
      onSent();
    });

  return (
    <>
      {photo && (
        <View style={styles.preview}>
          <Image accessibilityLabel={t.photo} source={{ uri: photo.shown }} style={styles.photo} />
          <Tap role="button" aria-label={t.cancel} hitSlop={10} onPress={() => setPhoto(null)} style={styles.drop}>
            <Icon name="close" size={15} color={colors.white} strokeWidth={2.6} />
          </Tap>
        </View>
      )}
      <SendBar label={t.writePost} value={text} onChange={type} busy={busy} mayBeEmpty={!!photo} onSend={send}>
        <IconButton icon="image" label={t.photo} onPress={choose} color={colors.primary} />
      </SendBar>
    </>
  );
}

const styles = StyleSheet.create({
  preview: { alignSelf: 'flex-start', marginTop: space(3), marginStart: space(3) },
  photo: { width: 64, height: 64, borderRadius: radius.md },
  drop: {
    position: 'absolute',
    top: -8,
    end: -8,
    width: 26,
    height: 26,
    borderRadius: 13,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(34,24,18,0.8)',
  },
});
