/**
 * In the browser the page runs in a sandboxed frame. A partner's page posts its messages to `parent` and gets each answer as a
 * message { id, result }.
 */
import { useEffect, useImperativeHandle, useLayoutEffect, useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { colors } from '@/foundation/ui/theme';
import { fontRules } from './fontRules';
import type { PageFrameProps } from './PageFrame';

/** Gives a built-in page what it has on a phone. */
const LIKE_ON_A_PHONE = `<script>
window.ReactNativeWebView = { postMessage: (text) => parent.postMessage(text, '*') };
addEventListener('message', ({ source, data }) => source === parent && __ruzuReply(data.id, data.result));
</script>`;

const whole = (html: string, fonts: string) =>
  html.replace('<style>', () => `<style>${fonts}`).replace('<script>', () => `${LIKE_ON_A_PHONE}<script>`);

export function PageFrame({ source, title, onMessage, ref }: PageFrameProps) {
  const frame = useRef<HTMLIFrameElement>(null);
  const [isLoaded, setLoaded] = useState(false);
  const [fonts, setFonts] = useState<string>();
  const isBuiltIn = 'html' in source;
  // Pages without an origin of their own call themselves "null".
  const origin = isBuiltIn ? 'null' : new URL(source.url).origin;
  useImperativeHandle(
    ref,
    () => ({
      reply: (id, result) =>
        frame.current?.contentWindow?.postMessage({ id, result: result ?? null }, origin === 'null' ? '*' : origin),
    }),
    [origin],
  );
  // Before the page can post its first message.
  useLayoutEffect(() => {
    const hear = ({ source: from, origin: at, data }: MessageEvent) => {
      // The frame stays the same when its page has gone to another host.
      if (from === frame.current?.contentWindow && at === origin) onMessage(data);
    };
    addEventListener('message', hear);
    return () => removeEventListener('message', hear);
  }, [origin, onMessage]);
  useEffect(() => {
    if (isBuiltIn) fontRules().then(setFonts);
  }, [isBuiltIn]);
  let content: { src: string } | { srcDoc: string } | undefined;
  if (!isBuiltIn) content = { src: source.url };
  else if (fonts !== undefined) content = { srcDoc: whole(source.html, fonts) };
  // With this app's own origin a page could reach everything that it keeps.
  const keepsOrigin = !isBuiltIn && origin !== location.origin;
  return (
    <View style={styles.page}>
      {content && (
        <iframe
          ref={frame}
          title={title}
          sandbox={`allow-scripts allow-forms${keepsOrigin ? ' allow-same-origin' : ''}`}
          {...content}
          onLoad={() => setLoaded(true)}
          style={{ flex: 1, width: '100%', border: 0 }}
        />
      )}
      {!isLoaded && (
        <View style={styles.loading}>
          <ActivityIndicator color={colors.primary} />
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.ground },
  loading: { ...StyleSheet.absoluteFill, justifyContent: 'center', backgroundColor: colors.ground },
});
