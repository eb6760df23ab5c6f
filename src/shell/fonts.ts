import { useFonts } from 'expo-font';
import { faces } from './fontFiles';

/** Whether texts can be drawn. The phone has the typefaces in the app's package, so it can at once. */
export function useFontsReady(): boolean {
  const [loaded, failed] = useFonts(faces);
  return loaded || !!failed;
}
