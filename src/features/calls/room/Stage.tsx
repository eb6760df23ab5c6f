/** The videos of a call. */
import { ConnectionQuality, type RemoteVideoTrack } from 'livekit-client';
import { type ReactElement, type ReactNode, useState } from 'react';
import { ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { gridOf } from './gridOf';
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
  /** The call is in a small window. */
  isNarrow?: boolean;
  /** Covers the whole main picture. */
  children?: ReactNode;
}

const pictureOf = (sent: Sent | undefined) => sent?.publication.track as RemoteVideoTrack | undefined;

function useOwnPicture({ isCameraOn, cameraControls }: CallRoomModel): PictureProps | null {
  const { track, facing } = cameraControls.camera.state.use();
  return isCameraOn && track ? { track, isMirrored: facing === 'user' } : null;
}

/** The main picture of a call: a shared screen, the cameras, or the avatar of the other person or group. */
export function Stage(props: StageProps) {
  const { call, children, title, isNarrow = false } = props;
  const { screen, cameras } = call.state;
  if (!pictureOf(screen) && cameras.length > 1) {
    return (
      <Grid call={call} title={title} hasNames={!isNarrow}>
        {children}
      </Grid>
    );
  }
  return (
    <>
      <MainPicture {...props} />
      {children}
    </>
  );
}

function MainPicture({ call, avatar, isSwapped, isNarrow }: StageProps) {
  const own = useOwnPicture(call);
  const { screen, cameras } = call.state;
  const shared = pictureOf(screen);
  if (shared) return <Picture track={shared} isWhole />;

  const [camera] = cameras;
  const main = pictureOf(camera);
  if (main && (isNarrow || !own || !isSwapped)) {
    return (
      <>
        <Picture track={main} />
        <Frozen sent={camera!} />
      </>
    );
  }
  if (own) return <Picture {...own} />;
  return <View style={[styles.avatar, isNarrow && styles.smallAvatar]}>{avatar}</View>;
}

/** Says why a picture stands still while its sender is disconnected. */
function Frozen({ sent }: { sent: Sent }) {
  const { t } = useI18n();
  if (sent.from.connectionQuality !== ConnectionQuality.Lost) return null;
  return (
    <View style={styles.frozen}>
      <Text style={styles.frozenText}>{t.reconnecting}</Text>
    </View>
  );
}

interface GridProps {
  call: CallRoomModel;
  title: string;
  hasNames: boolean;
  children: ReactNode;
}

function Grid({ call, title, hasNames, children }: GridProps) {
  const { cameras } = call.state;
  const [size, setSize] = useState<{ width: number; height: number }>(useWindowDimensions());
  const { columns, height, isTall } = gridOf(cameras.length, size);
  return (
    <ScrollView
      style={StyleSheet.absoluteFill}
      contentContainerStyle={[styles.grid, { minHeight: size.height }]}
      scrollEnabled={isTall}
      onLayout={({ nativeEvent }) => setSize(nativeEvent.layout)}
    >
      {cameras.map((sent) => {
        const track = pictureOf(sent);
        const { identity, name } = sent.from;
        const isHandUp = call.host.hands.some(({ id }) => id === identity);
        return (
          <View key={sent.publication.trackSid} style={[styles.tile, { width: `${100 / columns}%`, height }]}>
            {track && <Picture track={track} />}
            <Frozen sent={sent} />
            {hasNames && (
              <Text numberOfLines={1} style={styles.name}>
                {`${isHandUp ? '✋ ' : ''}${name || title}`}
              </Text>
            )}
          </View>
        );
      })}
      {children}
    </ScrollView>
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
  grid: { flexDirection: 'row', flexWrap: 'wrap', alignContent: 'center' },
  tile: { overflow: 'hidden', borderWidth: 1, borderColor: OVER.ground, backgroundColor: OVER.raised },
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
  frozen: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    padding: space(2),
    backgroundColor: OVER.panel,
  },
  frozenText: { fontFamily: fonts.bodySemi, fontSize: fs(15), color: OVER.ink, textAlign: 'center' },
  smallAvatar: { transform: [{ scale: 0.6 }] },
  avatar: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center' },
});
