import './connect';
import './common_start';
import './main_bridge';
import { showNotification } from '../../runtime/page';
import { request } from '../../runtime/page/http';
import { openNotifications } from '../messaging/notifications/notifications';
import { openHttp } from '../network/page_http';
import './status_page';

openHttp(request);
openNotifications(showNotification);
