// Hands back what `stopBackend` returns, so callers can await it.
module.exports = () => globalThis.stopBackend?.();
