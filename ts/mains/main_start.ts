import './connect';
import './common_start';
import './main_bridge';
import { request } from '../../runtime/page/http';
import { openHttp } from '../network/page_http';
import './status_page';

openHttp(request);
