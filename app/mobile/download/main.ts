import { startPage } from '../shell/start'
import DownloadPage from './DownloadPage.vue'

startPage(DownloadPage)
