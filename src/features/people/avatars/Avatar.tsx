/** Avatars of people, groups and channels. Lists render hundreds, so an avatar without a photo has no state. */
import { memo, type ReactNode, useEffect, useState } from 'react';
import { StyleSheet, type ViewStyle } from 'react-native';
import { initialOf } from '@/foundation/text/initialOf';
import { textHash } from '@/foundation/text/textHash';
import { onNetworkBack } from '@/foundation/timing/networkBack';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Box, Words } from '@/foundation/ui/kit';
import { colors, fonts } from '@/foundation/ui/theme';
import { variants } from '@/foundation/ui/variants';
import { AvatarPicture } from './AvatarPicture';
import { useAvatarUri } from './useAvatarUri';

const PAIRS = [
  { back: colors.tint, ink: colors.primary },
  { back: colors.forestTint, ink: colors.forest },
  { back: colors.goldTint, ink: colors.goldInk },
] as const;

const ONLINE = '#2FA36B';

/** Matches a phone number in place of a name. It gets an icon, because its initial would be a plus. */
const IS_NUMBER = /^\s*\+\d/;

/** Paths of photos shown since the app started. They come from the cache so fast that the initial would only flash. */
const seen = new Set<string>();

/** A stored photo that fills its parent. `fallback` shows until the photo has loaded. */
export function StoredPhoto({ path, fallback }: { path: string; fallback: ReactNode }) {
  const uri = useAvatarUri(path, true);
  const [failed, setFailed] = useState<string>();
  const hasFailed = failed !== undefined && failed === uri;

  useEffect(() => (hasFailed ? onNetworkBack(() => setFailed(undefined)) : undefined), [hasFailed]);

  if (!uri || hasFailed) return fallback;
  const isSeen = seen.has(path);
  return (
    <>
      {!isSeen && fallback}
      <AvatarPicture {...{ uri, path, isSeen }} onLoad={() => seen.add(path)} onError={() => setFailed(uri)} />
    </>
  );
}

const faceStyle = variants(
  (size: number, backgroundColor: string): ViewStyle => ({
    width: size,
    height: size,
    borderRadius: 0.32 * size,
    backgroundColor,
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
  }),
);

const initialStyle = variants((size: number, color: string) => ({
  fontFamily: fonts.display,
  fontSize: 0.42 * size,
  color,
}));

interface FaceProps {
  size: number;
  back: string;
  path?: string | null;
  fallback: ReactNode;
}

const Face = ({ size, back, path, fallback }: FaceProps) => (
  <Box aria-hidden style={faceStyle(size, back)}>
    {path ? <StoredPhoto path={path} fallback={fallback} /> : fallback}
  </Box>
);

interface AvatarProps {
  /** A user id, or the phone number of a person without an account. It determines the colours. */
  id: string;
  name: string;
  size?: number;
  /** Storage path of the photo. */
  path?: string | null;
  /** Shows the green dot. Pass false while the status is unknown: changing from undefined would remount the photo. */
  online?: boolean;
}

export const Avatar = memo(function Avatar({ id, name, size = 48, path, online }: AvatarProps) {
  const { back, ink } = PAIRS[Math.abs(textHash(id)) % PAIRS.length]!;
  const face = (
    <Face
      size={size}
      back={back}
      path={path}
      fallback={
        IS_NUMBER.test(name) ? (
          <Icon name="me" size={0.5 * size} color={ink} />
        ) : (
          <Words allowFontScaling={false} style={initialStyle(size, ink)}>
            {initialOf(name)}
          </Words>
        )
      }
    />
  );
  if (online === undefined) return face;
  const dot = 0.28 * size;
  return (
    <Box aria-hidden style={{ width: size, height: size }}>
      {face}
      {online && <Box style={[styles.dot, { width: dot, height: dot, borderRadius: dot / 2 }]} />}
    </Box>
  );
});

interface GroupAvatarProps {
  size?: number;
  path?: string | null;
  /** The user's chat with themselves. */
  isNotes?: boolean;
}

export const GroupAvatar = memo(function GroupAvatar({ size = 48, path, isNotes }: GroupAvatarProps) {
  return (
    <Face
      size={size}
      back={colors.forestTint}
      path={path}
      fallback={<Icon name={isNotes ? 'edit' : 'group'} size={(isNotes ? 0.46 : 0.55) * size} color={colors.forest} />}
    />
  );
});

const styles = StyleSheet.create({
  dot: {
    position: 'absolute',
    end: -1,
    bottom: -1,
    borderWidth: 2,
    borderColor: colors.surface,
    backgroundColor: ONLINE,
  },
});
