/** Emulates the phone's web view bridge for built-in pages in a browser. */
export const PHONE_BRIDGE = `<script>
window.ReactNativeWebView = { postMessage: (text) => parent.postMessage(text, '*') };
addEventListener('message', ({ source, data }) => source === parent && __ruzuReply(data.id, data.result));
</script>`;
