import { type VideoPlayer, VideoView } from 'expo-video';

/** Fills the circle around it. Only a texture is cut to the round on a phone. */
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
