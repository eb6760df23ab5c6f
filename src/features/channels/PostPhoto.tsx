import { useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet } from 'react-native';
import { Picture } from '@/bubbles/media/Picture';
import { PhotoWindow } from '@/features/people';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { colors, radius } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { type ChannelPost, postImage } from './channelService';

/** Crops very tall or wide photos. A tap shows the whole photo. */
const shapeOf = ({ width, height }: ChannelPost) =>
  width && height ? Math.min(1.8, Math.max(0.6, width / height)) : 1.33;

interface PostPhotoProps {
  post: ChannelPost;
  onLongPress: () => void;
}

export function PostPhoto({ post, onLongPress }: PostPhotoProps) {
  const { t } = useI18n();
  const [link, setLink] = useState<string | null>();
  const [isOpen, setOpen] = useState(false);
  const [tries, setTries] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a reaction replaces `post`, but not its photo.
  useEffect(() => {
    let isGone = false;
    const show = (next: string | null) => {
      if (!isGone) setLink(next);
    };
    setLink(undefined);
    postImage(post).then(show, () => show(null));
    return () => {
      isGone = true;
    };
  }, [post.media_path, tries]);
  const press = () => {
    if (link) setOpen(true);
    else if (link === null) setTries(tries + 1);
  };
  return (
    <>
      <Tap
        role="button"
        aria-label={t.photo}
        onPress={press}
        onLongPress={onLongPress}
        style={[styles.box, { aspectRatio: shapeOf(post) }]}
      >
        {link === undefined && <ActivityIndicator color={colors.primary} />}
        {link === null && <Icon name="refresh" size={28} color={colors.muted} />}
        {!!link && <Picture id={post.id} uri={link} cacheKey={post.media_path} onError={() => setLink(null)} />}
      </Tap>
      {isOpen && !!link && <PhotoWindow uri={link} onClose={() => setOpen(false)} />}
    </>
  );
}

const styles = StyleSheet.create({
  box: {
    width: '100%',
    borderRadius: radius.md,
    overflow: 'hidden',
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.lineSoft,
  },
});
