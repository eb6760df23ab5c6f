// Starts one backend in memory for the whole Jest run. The tests find its address in the environment.
const { spawn } = require('node:child_process');
const { rmSync } = require('node:fs');
const { join } = require('node:path');

module.exports = async () => {
  const { bundle, root } = await import('../../scripts/lib/tools.mjs');
  // Several Jest runs may be active at the same time.
  const folder = join('jest', String(process.pid));
  const [main] = await bundle(['backend/main.ts'], folder);
  const server = spawn(process.execPath, [main, '--memory', '--port', '0'], { stdio: ['ignore', 'pipe', 'inherit'] });
  globalThis.stopBackend = () => {
    server.kill();
    rmSync(join(root, '.build', folder), { recursive: true, force: true });
  };
  process.env.RUZUVAVI_BACKEND = await new Promise((resolve, reject) => {
    let said = '';
    server.stdout.on('data', (text) => {
      said += text;
      const address = /^ready (\S+)$/m.exec(said);
      if (address) resolve(address[1]);
    });
    server.on('exit', (code) => reject(new Error(`The backend ended with ${code}: ${said}`)));
  });
};
