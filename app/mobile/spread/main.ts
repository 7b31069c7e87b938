import { startPage } from '../shell/start'
import SharePage from './SharePage.vue'

startPage(SharePage)
