/** Every feature that joins the app, each by a file of its own that fills the slots of others. */
import './admin/register';
import './calls/register';
import './capture/register';
import './channels/register';
import './chat/register';
import './chatlist/register';
import './groups/register';
import './people/register';
import './reporting/register';
import './seller/register';
import './settings/register';
import './shop/register';
import './status/register';
import './stickers/register';
import './tontine/register';
import './wallet/register';
