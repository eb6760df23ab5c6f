/** Every feature that joins the app, each by a file of its own that fills the slots of others. */
import './calls/register';
import './capture/register';
import './channels/register';
import './chat/register';
import './chatlist/register';
import './groups/register';
import './people/register';
import './reporting/register';
import './settings/register';
import './shop/register';
import './status/register';
import './wallet/register';
