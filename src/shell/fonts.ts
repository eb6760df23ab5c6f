import { useFonts } from 'expo-font';
import { faces } from './fontFiles';

/** Whether texts can be rendered. The phone has the fonts in the app's package, so they are ready at once. */
export function useFontsReady(): boolean {
  const [loaded, failed] = useFonts(faces);
  return loaded || !!failed;
}
