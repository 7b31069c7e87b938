export { GET_POINTS_BASEINFO, SET_POINTS_CONFIG, usePoints } from '../runtime/store'
