// A site has only one service worker, so this one does two jobs.
importScripts('/notifications.js', '/appFiles.js');

self.addEventListener('install', () => self.skipWaiting());
self.addEventListener('activate', (event) => event.waitUntil(self.clients.claim()));
