/** The videos of a call. */
import type { RemoteVideoTrack } from 'livekit-client';
import type { ReactElement } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { fonts, fs, radius, space } from '@/foundation/ui/theme';
import { OVER } from './look';
import { Picture } from './media';
import type { PictureProps } from './mediaTypes';
import type { Sent } from './roomState';
import { SmallPicture } from './SmallPicture';
import type { CallRoomModel } from './useCallRoom';

interface StageProps {
  call: CallRoomModel;
  avatar: ReactElement;
  /** The name for participants who have none. */
  title: string;
  /** The user's own camera fills the screen, and the other person is in the small picture. */
  isSwapped: boolean;
  /** The call is in a picture-in-picture window. */
  isNarrow?: boolean;
}

const pictureOf = (sent: Sent | undefined) => sent?.publication.track as RemoteVideoTrack | undefined;

function useOwnPicture({ isCameraOn, cameraControls }: CallRoomModel): PictureProps | null {
  const { track, facing } = cameraControls.camera.state.use();
  return isCameraOn && track ? { track, isMirrored: facing === 'user' } : null;
}

/** The main picture of a call: a shared screen, the cameras, or the avatar of the other person or group. */
export function Stage({ call, avatar, title, isSwapped, isNarrow = false }: StageProps) {
  const own = useOwnPicture(call);
  const { screen, cameras } = call.state;
  const shared = pictureOf(screen);
  if (shared) return <Picture track={shared} isWhole />;
  if (cameras.length > 1) return <Grid call={call} title={title} hasNames={!isNarrow} />;

  const main = pictureOf(cameras[0]);
  if (main && (isNarrow || !own || !isSwapped)) return <Picture track={main} />;
  if (own) return <Picture {...own} />;
  return isNarrow && !cameras.length ? null : <View style={styles.face}>{avatar}</View>;
}

function Grid({ call, title, hasNames }: { call: CallRoomModel; title: string; hasNames: boolean }) {
  const { cameras } = call.state;
  const height = cameras.length > 4 ? '33.33%' : '50%';
  return (
    <View style={styles.grid}>
      {cameras.map((sent) => {
        const track = pictureOf(sent);
        const { identity, name } = sent.from;
        const isHandUp = call.host.hands.some(({ id }) => id === identity);
        return (
          <View key={sent.publication.trackSid} style={[styles.tile, { height }]}>
            {track && <Picture track={track} />}
            {hasNames && (
              <Text numberOfLines={1} style={styles.name}>
                {`${isHandUp ? '✋ ' : ''}${name || title}`}
              </Text>
            )}
          </View>
        );
      })}
    </View>
  );
}

interface OwnSmallPictureProps extends StageProps {
  label: string;
  onPress: () => void;
}

/** The user's own camera, shown small over the only other camera. A tap swaps the two. */
export function OwnSmallPicture({ call, isSwapped, label, onPress }: OwnSmallPictureProps) {
  const own = useOwnPicture(call);
  const { cameras, screen } = call.state;
  const theirs = pictureOf(cameras[0]);
  if (!own || !theirs || cameras.length > 1 || screen) return null;
  return (
    <SmallPicture label={label} onPress={onPress}>
      <Picture {...(isSwapped ? { track: theirs } : own)} isOnTop />
    </SmallPicture>
  );
}

const styles = StyleSheet.create({
  grid: { ...StyleSheet.absoluteFill, flexDirection: 'row', flexWrap: 'wrap', alignContent: 'center' },
  tile: { width: '50%', overflow: 'hidden', borderWidth: 1, borderColor: OVER.ground, backgroundColor: OVER.raised },
  name: {
    position: 'absolute',
    start: space(2),
    bottom: space(2),
    maxWidth: '85%',
    fontFamily: fonts.bodySemi,
    fontSize: fs(13),
    color: OVER.ink,
    backgroundColor: OVER.panel,
    borderRadius: radius.sm,
    overflow: 'hidden',
    paddingHorizontal: space(2),
    paddingVertical: space(1),
  },
  face: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center' },
});
