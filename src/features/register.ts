/** Every feature that joins the app. Each fills the lists of `src/shell/signups.ts` from a file of its own. */
import './chat/register';
import './chatlist/register';
import './groups/register';
import './people/register';
import './settings/register';
