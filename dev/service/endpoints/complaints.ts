import type { Endpoints } from '../http'

const KINDS = ['辱骂攻击', '垃圾广告', '色情低俗', '诈骗', '侵犯隐私', '其他']

export const complaints: Endpoints = {
  'GET /complaint/types': { open: () => KINDS.map((content, index) => ({ type: index + 1, content })) },
  '/complaint/pre': () => ({ needIdentity: false, needVerify: true }),
  '/complaint': ({ world }) => ({ complaintId: world.nextNumber() }),
}
