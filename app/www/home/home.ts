import { createThumbnails } from '@/core/utils/thumbnails'
import '../settings'
import { startBanner } from './banner'
import { wakeBird } from './bird'
import { greet } from './greeting'
import { showIslands } from './islands'

const FILLED_FROM = 60

const find = (selector: string) => document.querySelector(selector)!

/** Each of the site's hosts has a licence of its own. */
function nameLicence() {
  const own = SETTINGS.site.hostLicences.find(({ host }) => host === location.host)
  if (own) find('#licence').textContent = own.text
}

function followScrolling() {
  const fill = () => find('.top-bar').classList.toggle('filled', window.scrollY > FILLED_FROM)
  addEventListener('scroll', fill, { passive: true })
  fill()
}

nameLicence()
followScrolling()
const { resetImgUrlWH } = createThumbnails(
  {
    serviceDomain: SETTINGS.serviceDomain,
    secondServiceDomain: SETTINGS.secondServiceDomain,
    resourceCdnHost: SETTINGS.resourceCdnHost,
    cdnDomain: SETTINGS.cdnDomain,
    objectStorageHost: SETTINGS.objectStorageHost,
  },
  `${SETTINGS.imageHost}animal_crossing_mp/default_avatar.png`,
  'png',
  '',
)
void showIslands(SETTINGS.apiHost.production, find('#islands'), resetImgUrlWH)
wakeBird(find('#bird'))
startBanner(find('.banner'))
greet()
