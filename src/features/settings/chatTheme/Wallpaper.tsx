import { Image } from 'expo-image';
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { colors, isDark, wallpaperColor } from '@/foundation/ui/theme';
import { files } from '@/platform/files';
import { photoOf, useWallpaper } from './wallpapers';

/** The wallpaper behind the messages of a chat. */
export function Wallpaper({ conv }: { conv: string }) {
  return <Backdrop wallpaper={useWallpaper(conv)} opacity={isDark ? 0.6 : 1} />;
}

/** Fills its parent. */
export function Backdrop({ wallpaper, opacity }: { wallpaper: string; opacity?: number }) {
  const photo = photoOf(wallpaper);
  const [shown, setShown] = useState<{ photo: string; address: string }>();
  useEffect(() => {
    if (!photo) return;
    let isCurrent = true;
    files.showable(photo).then(
      (address) => isCurrent && setShown({ photo, address }),
      () => {},
    );
    return () => {
      isCurrent = false;
    };
  }, [photo]);
  const color = photo ? colors.ground : wallpaperColor(wallpaper);
  return (
    <View style={[StyleSheet.absoluteFill, { backgroundColor: color }]}>
      {photo && shown?.photo === photo && (
        <Image
          accessibilityLabel=""
          source={shown.address}
          contentFit="cover"
          style={[StyleSheet.absoluteFill, { opacity }]}
        />
      )}
    </View>
  );
}
