import './connect';
import './common_start';
import './main_bridge';
import './start/runtime_services';
import './start/start_page';
