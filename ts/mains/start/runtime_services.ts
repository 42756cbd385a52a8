/** Lets the messenger use the runtime's HTTP requests, notifications and connections to the relays of calls. */
import { showNotification } from '../../../runtime/page';
import { request } from '../../../runtime/page/http';
import { bridgeIceServers, resolveIceServers } from '../../../runtime/page/ice_servers';
import { openCallRelays } from '../../messaging/calls/relays';
import { openNotifications } from '../../messaging/notifications/notifications';
import { openHttp } from '../../network/page_http';

openHttp(request);
openNotifications(showNotification);
openCallRelays({ resolveIceServers, bridgeIceServers });
