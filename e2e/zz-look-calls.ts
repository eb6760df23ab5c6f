// pictures of the call screens in the sizes and colours that matter
import { chromium } from 'playwright-core';
import { startProgram } from '/work/main/tests/backend/harness.ts';
import { findByNumber, newGroup, leaveChat, send, signUp } from '/work/main/e2e/steps.ts';
/**
 * The data folder has a fixed path and is not removed at the end, so accounts from an earlier run
 * are still there.
 */
const program = await startProgram('--data', '/tmp/calls/lookdata', '--app', '/tmp/calls/web');
const url = program.url!;
/**
 * Calls get a fake camera and microphone and may connect within this machine. The last two flags
 * keep a page running at full speed while the other one is in front.
 */
const browser = await chromium.launch({ executablePath: '/usr/bin/chromium', args: ['--no-sandbox','--use-fake-device-for-media-stream','--allow-loopback-in-peer-connection','--disable-background-timer-throttling','--disable-renderer-backgrounding'] });
try {
  // Each context has its own storage, so the two pages can be signed in as different people.
  const ctx = (w:number,h:number,dark:boolean) => browser.newContext({ viewport:{width:w,height:h}, colorScheme: dark?'dark':'light', locale:'en-CM', permissions:['microphone','camera'] });
  const a = await (await ctx(360,640,false)).newPage();
  const b = await (await ctx(1440,900,true)).newPage();
  // Errors of the pages are only printed; the run goes on and still takes its pictures.
  for (const p of [a,b]) { p.setDefaultTimeout(60000); p.on('pageerror', e=>console.log('ERR', String(e))); p.on('console', m=>m.type()==='error'&&console.log('CON', m.text().slice(0,200))); await p.goto(url); }
  // Both sign up at the same time. Only the second result is kept, the number by which the first
  // person finds the other.
  const [,nb] = await Promise.all([signUp(a,'Awa Ngono'), signUp(b,'Bih')]);
  await findByNumber(a, nb, 'Bih'); await send(a,'Hello');
  const pic = (p:any,n:string)=>p.screenshot({path:`/tmp/calls/pics/${n}.png`});
  const btn=(p:any,n:any)=>p.getByRole('button',{name:n,exact:true});
  // Playwright refuses to wait for a locator with several matches, hence `first`.
  const said=(p:any,n:any)=>p.getByText(n,{exact:true}).first().waitFor();
  await pic(a,'s-chat');
  await btn(a,'Video call').click();
  await said(b,'Incoming call…'); await pic(b,'w-incoming'); await pic(a,'s-calling');
  // Measures from just before the click until the clock shows on the answering side, so the time
  // for the click counts too.
  const t0=Date.now(); await btn(b,'Answer').click(); await said(b,/^\d:\d\d$/); console.log('answer to clock', Date.now()-t0);
  await said(a,/^\d:\d\d$/); await a.waitForTimeout(6000);
  await pic(a,'s-video'); await pic(b,'w-video');
  await b.mouse.move(700,400); await b.mouse.click(700,400);
  await b.waitForTimeout(800); await pic(b,'w-video2');
  // Seven seconds without input come before the picture. Then the mouse moves to bring "More"
  // within reach; if it can't be clicked within 5 seconds, a click on the middle of the screen
  // comes first and "More" is tried again.
  await a.waitForTimeout(7000); await pic(a,'s-hidden'); await a.mouse.move(180,300); await a.mouse.move(185,310); await btn(a,'More').click({timeout:5000}).catch(async()=>{await a.mouse.click(180,300); await btn(a,'More').click();}); await a.waitForTimeout(700); await pic(a,'s-more'); 
  await btn(a,'Add people').click(); await a.waitForTimeout(900); await pic(a,'s-add'); await btn(a,'Cancel').first().click();
  await a.waitForTimeout(500);
  // the browser's way back hangs up
  await b.goBack().catch(()=>{}); await b.waitForTimeout(300); await pic(b,'w-ended'); 
  await said(a,'Call ended'); await pic(a,'s-ended');
  await b.waitForTimeout(2500); console.log('b at', b.url(), 'a at', a.url());
  await pic(a,'s-line');
  await b.getByRole('tab',{name:/^Calls/}).click(); await b.waitForTimeout(1500); await pic(b,'w-log');
  // A right click opens the menu of the entry. Escape closes it again below, before "More" is
  // clicked.
  await b.getByRole('button',{name:/^Awa Ngono, /}).first().click({button:'right'}); await b.waitForTimeout(800); await pic(b,'w-menu');
  await b.keyboard.press('Escape'); await b.waitForTimeout(500);
  // The exact match matters here: "Clear" must not also find "Clear call history".
  await btn(b,'More').click(); await b.waitForTimeout(500); await btn(b,'Clear call history').click(); await b.waitForTimeout(500); await pic(b,'w-clear'); await btn(b,'Clear').click(); await b.waitForTimeout(800); await pic(b,'w-empty');
  // Taken after the other person has cleared their history, so it shows what this side's own list
  // still holds.
  await leaveChat(a); await a.getByRole('tab',{name:/^Calls/}).click(); await a.waitForTimeout(1200); await pic(a,'s-log');
} finally { await browser.close(); program.child.kill(); await program.ended; }
