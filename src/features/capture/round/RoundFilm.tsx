import { type VideoPlayer, VideoView } from 'expo-video';

/** Fills the circle around it. On phones, only texture views can be clipped to a circle. */
export function RoundFilm({ player }: { player: VideoPlayer }) {
  return (
    <VideoView
      player={player}
      nativeControls={false}
      allowsPictureInPicture={false}
      contentFit="cover"
      surfaceType="textureView"
      style={{ width: '100%', height: '100%' }}
    />
  );
}
