import { useLocalSearchParams, useNavigation } from 'expo-router';
import { useEffect } from 'react';

type Params = Record<string, string | undefined>;

/**
 * The encryption key in the link that opened this screen. Moves it behind the "#" of the address: when the page is
 * reloaded, the browser sends everything before that to the web server.
 */
export function useLinkKey(): string | undefined {
  const params = useLocalSearchParams() as Params;
  const navigation = useNavigation<{ replaceParams(params: Params): void }>();
  const { k, '#': hash = '', ...others } = params;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the other parameters belong to the same link.
  useEffect(() => {
    if (k) navigation.replaceParams({ ...others, '#': `k=${encodeURIComponent(k)}` });
  }, [k, navigation]);
  return k || (hash.startsWith('k=') ? decodeURIComponent(hash.slice(2)) : undefined);
}
