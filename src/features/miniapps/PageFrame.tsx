/** The page of a mini app, kept apart from the app around it. */
import { type Ref, useImperativeHandle, useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { WebView } from 'react-native-webview';
import { colors } from '@/foundation/ui/theme';
import { openPage } from '@/messages/openPage';
import { type PageSource, waysFrom } from './source';

export interface PageHandle {
  /** Tells the page what came of one of its messages. */
  reply: (id: number, result: unknown) => void;
}

export interface PageFrameProps {
  source: PageSource;
  title: string;
  onMessage: (data: unknown) => void;
  ref: Ref<PageHandle>;
}

export function PageFrame({ source, onMessage, ref }: PageFrameProps) {
  const view = useRef<WebView>(null);
  // The web view loads the page again for another object.
  const [content] = useState(() => ('html' in source ? source : { uri: source.url }));
  useImperativeHandle(
    ref,
    () => ({
      // Old web views take the two line separators of Unicode for the end of a line of script.
      reply: (id, result) =>
        view.current?.injectJavaScript(
          `window.__ruzuReply(${id}, ${JSON.stringify(result ?? null).replace(/[\u2028\u2029]/g, (end) => `\\u${end.charCodeAt(0).toString(16)}`)}); true;`,
        ),
    }),
    [],
  );
  return (
    <WebView
      ref={view}
      source={content}
      // What isn't on this list the web view hands to other apps by itself, so the filter below decides alone.
      originWhitelist={['*']}
      onShouldStartLoadWithRequest={({ url }) => {
        const way = waysFrom(source, url);
        if (way === 'outside') openPage(url);
        return way === 'inside';
      }}
      onMessage={({ nativeEvent: { url, data } }) => {
        // Frames of others inside a partner's page can post as well.
        if (waysFrom(source, url) === 'inside' || 'html' in source) onMessage(data);
      }}
      setSupportMultipleWindows={false}
      allowFileAccess={false}
      // Android's own default gives every page the place of whoever lets this app know it.
      geolocationEnabled={false}
      startInLoadingState
      renderLoading={() => (
        <View style={styles.loading}>
          <ActivityIndicator color={colors.primary} />
        </View>
      )}
      style={styles.page}
    />
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.ground },
  loading: { ...StyleSheet.absoluteFill, justifyContent: 'center', backgroundColor: colors.ground },
});
