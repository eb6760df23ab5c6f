// A site has one worker that outlives its pages. Ours has two jobs.
importScripts('/notifications.js', '/appFiles.js');

self.addEventListener('install', () => self.skipWaiting());
self.addEventListener('activate', (event) => event.waitUntil(self.clients.claim()));
